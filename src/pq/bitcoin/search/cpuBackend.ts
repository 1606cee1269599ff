/*
 * Searches on the processor, with the phone's native threads if they can be used and with page
 * workers otherwise. The worker backend owns its workers: it starts them at once, and replaces
 * them all on a restart.
 */
import type { GrindBackend } from './GrindBackend.ts'
import { createNativeGrindBackend } from './nativeBackend.ts'
import { createWorkerPool } from './createWorkerPool.ts'
import { type GrindWorker, spawnGrindWorker } from './spawnGrindWorker.ts'

const WORKER_CHUNK = 262_144

/** The phone's own threads where it lends them, else workers of the page. */
export async function createCpuBackend(spawn: () => GrindWorker = spawnGrindWorker): Promise<GrindBackend> {
  return (await createNativeGrindBackend()) ?? createCpuWorkerBackend(grindWorkerCount(), spawn)
}

export function createCpuWorkerBackend(
  count = grindWorkerCount(),
  spawn: () => GrindWorker = spawnGrindWorker,
): GrindBackend {
  // Declared before `runner`, because `startPool` assigns it while `runner` gets its first value.
  let workers: GrindWorker[] = []
  let runner = startPool()

  function startPool() {
    workers = Array.from({ length: count }, spawn)
    return createWorkerPool(workers)
  }
  const destroy = () => workers.forEach((worker) => worker.terminate())

  return {
    kind: 'cpu',
    label: String(count),
    parallel: count,
    chunkSize: WORKER_CHUNK,
    // Looks `runner` up at each call, so whoever holds this function reaches the new pool after a
    // restart.
    runner: (...args) => runner(...args),
    restart: async () => {
      // Must come first: `startPool` overwrites `workers`, and the old ones could no longer be
      // ended.
      destroy()
      runner = startPool()
    },
    destroy,
  }
}

/** One processor stays free for the page. */
export function grindWorkerCount(logicalProcessors: unknown = navigator.hardwareConcurrency): number {
  // Anything but a whole number from 1 counts as 4 processors, which makes 3 workers.
  const isCount = Number.isInteger(logicalProcessors) && (logicalProcessors as number) >= 1
  return Math.min(16, Math.max(1, (isCount ? (logicalProcessors as number) : 4) - 1))
}
