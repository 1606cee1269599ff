import type { ExternalHolding } from './externalHolding.ts'

/** As long as what was read on a network counts as last known, whether it was something or nothing. */
export const LAST_KNOWN_MS = 24 * 3_600_000

/** The names of those that may be more than they show, in a list that was read at that time. */
export const unreadHoldings = (rows: readonly ExternalHolding[], readAt: number): string[] =>
  rows.flatMap(({ name, amount, unasked, tokensReadAt = readAt }) =>
    (amount === null && !unasked) || readAt - tokensReadAt > LAST_KNOWN_MS ? name : [],
  )
