/*
 * One stretch of locktimes goes to a worker as a request, and its hits or its failure come back
 * under the same `id`.
 */
import { grindFilterCpu } from '#core/pq/bitcoin/search/grindFilterCpu.ts'
import type { GrindJob } from '#core/pq/bitcoin/search/GrindJob.ts'
import { type ErrorReport, reportOf } from '#lib/errorReport.ts'

export interface GrindRequest {
  id: number
  job: GrindJob
  from: number
  count: number
}

/** Grind worker to page, once for each request. */
export type GrindReply = { id: number } & ({ hits: number[] } | { failed: ErrorReport })

export function answerGrind({ id, job, from, count }: GrindRequest): GrindReply {
  // An error becomes a reply too, so whoever waits for this `id` hears of it.
  try {
    return { id, hits: grindFilterCpu(job, from, count) }
  } catch (error) {
    return { id, failed: reportOf(error) }
  }
}
