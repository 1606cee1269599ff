import type { GrindJob } from '#core/pq/bitcoin/search/GrindJob.ts'

/** The candidate locktimes among `from` … `from + count - 1`, ascending. An abort asks it to stop early. */
export type GrindRunner = (
  job: GrindJob,
  from: number,
  count: number,
  signal?: AbortSignal,
) => Promise<number[]>

export interface GrindBackend {
  /** The native plugin counts as "cpu". */
  kind: 'webgpu' | 'cpu'
  /** The GPU's name, or how many threads work. */
  label: string
  /** How many chunks run at once. */
  parallel: number
  /** The most locktimes of one run. */
  chunkSize: number
  runner: GrindRunner
  /** Makes it usable again after a stall. */
  restart: () => Promise<void>
  destroy: () => void
}
