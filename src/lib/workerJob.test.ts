import { expect, test, vi } from 'vitest'

import { ServiceRefusal } from './ServiceRefusal.ts'
import { UserError } from './UserError.ts'
import { type Job, runWorkerJob, serveWorkerJob } from './workerJob.ts'

type Count = Job<number, bigint, number>

/** A worker on this thread, behind a real channel that clones. */
function workerOf(job: Count) {
  const { port1, port2 } = new MessageChannel()
  serveWorkerJob(port2, job)
  port1.start()
  port2.start()
  return Object.assign(port1, { terminate: vi.fn<() => void>(() => port1.close()) })
}

test('a job reports its progress, returns its result and leaves no worker', async () => {
  const worker = workerOf((steps, onProgress) => {
    for (let step = 1; step <= steps; step++) onProgress(step)
    return 7n
  })
  const seen: number[] = []
  expect(await runWorkerJob<Count>(() => worker, 3, { onProgress: (step) => seen.push(step) })).toBe(7n)
  expect(seen).toEqual([1, 2, 3])
  expect(worker.terminate).toHaveBeenCalledOnce()
})

test.each([
  [new UserError('Too few coins.', { code: 'few' }), { name: 'UserError', code: 'few' }],
  [new ServiceRefusal('Relay', 'Closed.'), { name: 'ServiceRefusal', service: 'Relay' }],
  [Object.assign(new Error('Visit us.'), { name: 'UserError' }), { name: 'Error' }],
])('who wrote “%s” survives the way out of the worker', async (error, arrived) => {
  const failing = runWorkerJob<Count>(() => workerOf(() => Promise.reject(error)), 0)
  await expect(failing).rejects.toMatchObject({ ...arrived, message: error.message })
})

test.each(['cancel', 'crash'])('a %s ends a job that would never answer', async (how) => {
  const worker = workerOf(() => new Promise(() => undefined))
  const cancel = new AbortController()
  const running = runWorkerJob<Count>(() => worker, 0, { signal: cancel.signal })
  if (how === 'cancel') cancel.abort()
  else worker.dispatchEvent(new Event('error'))
  await expect(running).rejects.toThrow(how === 'cancel' ? /aborted/ : /worker stopped/)
  expect(worker.terminate).toHaveBeenCalledOnce()
})
