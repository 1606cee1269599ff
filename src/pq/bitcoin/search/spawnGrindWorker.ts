/*
 * Starts the grinding worker and wraps it in plain functions, so that callers deal in requests and
 * replies, not in DOM events. An error event reaches them as an Error with a readable message.
 */
import { startWorker } from '#lib/startWorker.ts'

import type { GrindReply, GrindRequest } from './GrindRequest.ts'
import workerUrl from './grindWorker.ts?worker&url'

export interface GrindWorker {
  post: (request: GrindRequest) => void
  onMessage: (hear: (reply: GrindReply) => void) => void
  /** It didn't start, or died. It answers no more. */
  onCrash: (hear: (error: Error) => void) => void
  terminate: () => void
}

export function spawnGrindWorker(): GrindWorker {
  const worker = startWorker(workerUrl, 'zelvar-pqbtc-grind')
  return {
    post: (request) => worker.postMessage(request),
    // Each call adds a listener beside the earlier ones; none is replaced.
    onMessage: (hear) =>
      worker.addEventListener('message', ({ data }: MessageEvent<GrindReply>) => hear(data)),
    onCrash: (hear) =>
      worker.addEventListener('error', ({ message }) =>
        hear(new Error(`The search worker stopped: ${message || 'it did not start'}`)),
      ),
    terminate: () => worker.terminate(),
  }
}
