import { grindFilterCpu } from '#core/pq/bitcoin/search/grindFilterCpu.ts'
import type { GrindJob, GrindTail } from '#core/pq/bitcoin/search/GrindJob.ts'
import { SEARCH_LOCKTIME_BASE } from '#core/pq/bitcoin/search/searchSpace.ts'

import type { GrindRunner } from './GrindBackend.ts'

/** As much work as a real search, over random messages. */
export function benchmarkJob(): GrindJob {
  const prefixes = [...new Set(randomWords(1264))].toSorted((one, other) => one - other)
  return { v: 1, sequence: 2_147_483_649, z1: randomTail(), z0: randomTail(), prefixBits: 32, prefixes }
}

const SELF_TEST_COUNT = 65_536

/** About 96 hits in 65,536 locktimes. */
export function selfTestJob(): GrindJob {
  const prefixes = Array.from({ length: 96 }, (_, at) => (683 * at + 17) % 65_536)
  return { ...benchmarkJob(), prefixBits: 16, prefixes: prefixes.toSorted((one, other) => one - other) }
}

/** Whether it finds exactly what our own filter finds. A wrong GPU would search for ever. */
export async function passesSelfTest(runner: GrindRunner): Promise<boolean> {
  const job = selfTestJob()
  const found = await runner(job, SEARCH_LOCKTIME_BASE, SELF_TEST_COUNT)
  return String(found) === String(grindFilterCpu(job, SEARCH_LOCKTIME_BASE, SELF_TEST_COUNT))
}

/** Tries per second. */
export async function timeRun(runner: GrindRunner, count: number): Promise<number> {
  const start = performance.now()
  await runner(benchmarkJob(), SEARCH_LOCKTIME_BASE, count)
  return count / Math.max(0.001, (performance.now() - start) / 1000)
}

/** The locktime is the sixth word, which has to be zero. */
function randomTail(): GrindTail {
  return { mid: randomWords(8), words: [...randomWords(5), 0, ...randomWords(25), 0], locktimeOffset: 20 }
}

function randomWords(count: number): number[] {
  return [...crypto.getRandomValues(new Uint32Array(count))]
}
