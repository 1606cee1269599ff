import { Worker } from 'node:worker_threads'

import { createSHA256 } from 'hash-wasm'

import { grindFilterCpu } from '#core/pq/bitcoin/search/grindFilterCpu.ts'
import { benchmarkJob } from '#pq/bitcoin/search/benchmarkJob.ts'
import { createWorkerPool } from '#pq/bitcoin/search/createWorkerPool.ts'

import { ratio } from './ratio.ts'

const job = benchmarkJob()
const CHUNK = 65_536
/** Two messages of two blocks, and the second hash of each. */
const BLOCKS = 6

function threads(count: number) {
  const workers = Array.from(
    { length: count },
    () => new Worker(new URL('./grindThread.mjs', import.meta.url)),
  )
  return createWorkerPool(
    workers.map((worker) => ({
      post: (request) => worker.postMessage(request),
      onMessage: (hear) => void worker.on('message', hear),
      onCrash: (hear) => void worker.on('error', hear),
    })),
  )
}

export const bench = async () => {
  const theirs = await createSHA256()
  const sameWork = new Uint8Array(64 * BLOCKS * CHUNK)
  const searchWith = (count: number) => {
    const runner = threads(count)
    return () => Promise.all(Array.from({ length: 8 }, (_, at) => runner(job, at * CHUNK, CHUNK)))
  }
  return {
    "The vault's search against hash-wasm over as many blocks (at most 2)": await ratio(
      () => grindFilterCpu(job, 0, CHUNK),
      () => theirs.init().update(sameWork).digest(),
    ),
    'The same on four threads against one (at most 0.5)': await ratio(searchWith(4), searchWith(1), 8),
  }
}
