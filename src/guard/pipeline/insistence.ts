// The sheet covers the whole app, and the button that would disconnect a site with it. So a site that asks again and
// again could hold the person there until they approve.

import type { SiteCall } from './siteCall.ts'
import type { DappRequest } from './useSiteQueue.ts'

const MAX_WAITING = 20
const IGNORED_MS = 60_000

let lastRejected: string | undefined
const ignoredUntil = new Map<string, number>()

const keyOf = ({ grantKey, transport, origin }: SiteCall) => grantKey ?? `${transport}|${origin}`

export const callsOfSite = (call: SiteCall, queue: readonly DappRequest[]): DappRequest[] =>
  queue.filter((entry) => keyOf(entry.call) === keyOf(call))

export function noteAnswer(call: SiteCall, isRejected: boolean): void {
  lastRejected = isRejected ? keyOf(call) : undefined
}

/** The site has more requests waiting, or repeats one that was rejected. */
export const isInsisting = ({ call }: DappRequest, queue: readonly DappRequest[]): boolean =>
  lastRejected === keyOf(call) || callsOfSite(call, queue).length > 1

export const startIgnoring = (call: SiteCall): void =>
  void ignoredUntil.set(keyOf(call), Date.now() + IGNORED_MS)

export const isTurnedAway = (call: SiteCall, queue: readonly DappRequest[]): boolean =>
  Date.now() < (ignoredUntil.get(keyOf(call)) ?? 0) || callsOfSite(call, queue).length >= MAX_WAITING
