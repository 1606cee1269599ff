import type { SearchEstimate } from './searchEstimate.ts'

/** Times are seconds. */
export interface GrindProgress {
  tries: number
  expectedTries: number
  /** Tries per second, lately. */
  rate: number
  elapsed: number
  remaining: SearchEstimate
  nonce: number
  candidates: number
  restarts: number
  backend: 'webgpu' | 'cpu'
  label: string
  /** The page is in the background, where browsers slow it down. */
  hidden: boolean
}

export interface GrindResult {
  nonce: number
  locktime: number
  tries: number
  seconds: number
  candidates: number
  restarts: number
  backend: 'webgpu' | 'cpu'
}
