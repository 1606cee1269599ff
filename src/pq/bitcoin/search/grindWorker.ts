/*
 * Posts back what `answerGrind` makes of each message this worker receives.
 */
import { answerGrind, type GrindRequest } from './GrindRequest.ts'

self.addEventListener('message', ({ data }: MessageEvent<GrindRequest>) =>
  self.postMessage(answerGrind(data)),
)
