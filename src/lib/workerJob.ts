// One long computation, such as a proof, in a worker of its own. The worker ends with the job, which frees its memory
// and the secrets in it; cancelling terminates it, so the job need not look for a signal.

import { type ErrorReport, errorOf, reportOf } from './errorReport.ts'

/** Both sides name the same type: `export const prove: Job<Input, Proof, number> = …`, `runWorkerJob<typeof prove>`. */
export type Job<Input, Result, Progress = never> = (
  input: Input,
  onProgress: (progress: Progress) => void,
) => Result | Promise<Result>

type AnyJob = (input: never, onProgress: (progress: unknown) => void) => unknown
type ProgressOf<Work> = Work extends (input: never, onProgress: (progress: infer P) => void) => unknown
  ? P
  : never
type JobMessage = { progress: unknown } | { result: unknown } | { failed: ErrorReport }

export interface JobPort {
  postMessage(message: unknown): void
  addEventListener(type: 'message' | 'messageerror' | 'error', listener: (event: Event) => void): void
}

export interface JobOptions<Progress> {
  onProgress?: ((progress: Progress) => void) | undefined
  /** Rejects the job with the signal's reason. `AbortSignal.timeout` gives it a time limit. */
  signal?: AbortSignal | undefined
}

/** `start` makes the worker: `() => startWorker(url)`. A `UserError` of the job arrives as one. */
export async function runWorkerJob<Work extends AnyJob>(
  start: () => JobPort & { terminate(): unknown },
  input: Parameters<Work>[0],
  { onProgress, signal }: JobOptions<ProgressOf<Work>> = {},
): Promise<Awaited<ReturnType<Work>>> {
  signal?.throwIfAborted()
  const worker = start()
  const ended = new AbortController()
  try {
    return await new Promise((resolve, reject) => {
      signal?.addEventListener('abort', () => reject(signal.reason), { signal: ended.signal })
      worker.addEventListener('message', (event) => {
        const message = (event as MessageEvent).data as JobMessage
        if ('failed' in message) reject(errorOf(message.failed))
        else if ('result' in message) resolve(message.result as Awaited<ReturnType<Work>>)
        else if (!ended.signal.aborted) onProgress?.(message.progress as ProgressOf<Work>)
      })
      const crashed = (event: Event) => {
        // Unhandled, it would also reach whoever started this thread, and count as its crash.
        event.preventDefault()
        reject(new Error(`The worker stopped: ${'message' in event ? String(event.message) : event.type}`))
      }
      worker.addEventListener('error', crashed)
      worker.addEventListener('messageerror', crashed)
      worker.postMessage(input)
    })
  } finally {
    ended.abort()
    worker.terminate()
  }
}

/** The whole entry file of a worker: `serveWorkerJob(self, prove)`. Call it before any top-level `await`. */
export function serveWorkerJob(scope: JobPort, job: AnyJob): void {
  const post = (message: JobMessage) => scope.postMessage(message)
  const run = async (input: never) => {
    try {
      post({ result: await job(input, (progress) => post({ progress })) })
    } catch (error) {
      post({ failed: reportOf(error) })
    }
  }
  scope.addEventListener('message', (event) => void run((event as MessageEvent).data as never))
}
