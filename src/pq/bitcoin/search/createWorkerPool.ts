/*
 * Turns a set of workers into one runner. A call takes an idle thread or queues for one, and a
 * thread that finishes goes straight to the call that has waited longest. Each thread matches its
 * worker's replies to the pending promise by an id from a counter that the whole pool shares.
 */
import { errorOf } from '#lib/errorReport.ts'

import type { GrindRunner } from './GrindBackend.ts'
import type { GrindWorker } from './spawnGrindWorker.ts'

/** Spreads runs over the workers. What one has begun it ends, even if nobody waits for it any more. */
export function createWorkerPool(workers: readonly Omit<GrindWorker, 'terminate'>[]): GrindRunner {
  if (workers.length === 0) throw new Error('no workers')
  let lastId = 0
  const idle = workers.map((worker) => threadOf(worker, () => ++lastId))
  const queue: ((thread: GrindRunner) => void)[] = []
  return async (job, from, count) => {
    const thread = idle.pop() ?? (await new Promise<GrindRunner>((resolve) => queue.push(resolve)))
    try {
      return await thread(job, from, count)
    } finally {
      const next = queue.shift()
      if (next) next(thread)
      else idle.push(thread)
    }
  }
}

/** Gets one run at a time. */
function threadOf(worker: Omit<GrindWorker, 'terminate'>, nextId: () => number): GrindRunner {
  let waiting: { id: number; resolve: (hits: number[]) => void; reject: (error: Error) => void } | undefined
  let crash: Error | undefined
  worker.onMessage((reply) => {
    if (reply.id !== waiting?.id) return
    if ('failed' in reply) waiting.reject(errorOf(reply.failed))
    else waiting.resolve(reply.hits)
  })
  worker.onCrash((error) => {
    // Kept, so that a later run on this thread rejects at once instead of posting to a worker that
    // has crashed.
    crash = error
    waiting?.reject(error)
  })
  return (job, from, count) =>
    new Promise((resolve, reject) => {
      if (crash) return reject(crash)
      const id = nextId()
      waiting = { id, resolve, reject }
      worker.post({ id, job, from, count })
    })
}
