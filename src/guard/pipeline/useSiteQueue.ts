// The state of the pipeline, apart from its code: every home screen watches it, and loads the rest only for a request.

import { create } from 'zustand'

import type { Trouble } from '#app/ui/flow/flow.ts'
import type { RequestDescription } from '#guard/core/requestDescription.ts'
import type { SiteReputation } from '#guard/reputation/siteReputation.ts'
import type { SiteRequest } from '#guard/requests/siteRequest.ts'

import type { SiteAnswer, SiteCall } from './siteCall.ts'
import type { SiteCheck } from './siteCheck.ts'

export interface DappRequest {
  readonly id: string
  readonly call: SiteCall
  readonly request: SiteRequest
  /** With the transport's dangers in front of its own. */
  readonly meta: RequestDescription
  /** Missing until the site is checked. */
  readonly reputation?: SiteReputation
  /** Missing until the review has ended; a connect has none. */
  readonly site?: SiteCheck
  /** The payments that it would repeat. `meta` says so from then on. */
  readonly repeats?: readonly string[]
  /** Why the last try failed, for a call that `staysOnFailure`. */
  readonly failure?: string | undefined
  /** The request was carried out, and this has not reached the site yet. */
  readonly undelivered?: SiteAnswer
}

export interface SiteQueue {
  /** The first is on the sheet. */
  readonly queue: readonly DappRequest[]
  readonly busyId: string | undefined
  /** What went wrong last: it stays in front of the queue until the person has read it. */
  readonly notice: Trouble | undefined
}

export const useSiteQueue = create<SiteQueue>(() => ({ queue: [], busyId: undefined, notice: undefined }))

/** Whether the sheet needs the screen: a native browser steps aside, and an approval window stays open. */
export const isAsking = ({ queue, notice }: SiteQueue): boolean => queue.length > 0 || notice !== undefined
