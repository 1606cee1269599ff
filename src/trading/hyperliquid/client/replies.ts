import { asList, asNumber, asRecord, asText } from '#lib/asValue.ts'
import { withFate } from '#lib/outcome.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'
import { UserError } from '#lib/UserError.ts'

import { clientT as t } from './texts.ts'

const RULES = [
  [/does not exist|Must deposit before performing actions/i, 'noAccount'],
  [/Builder fee has not been approved/i, 'feeNotApproved'],
  [/Builder has insufficient balance/i, 'feeUnavailable'],
  [/Insufficient margin/i, 'margin'],
  [/minimum value of \$?10/i, 'minimum'],
  [/could not immediately match|no resting orders/i, 'noFill'],
  [/Reduce only order would increase/i, 'closed'],
  [/never placed, already canceled/i, 'orderGone'],
  [/Trading is halted|market is closed|not open/i, 'halted'],
] as const

/** Our sentence for a refusal that we know; any other is quoted as the venue's words. */
export function describeError(text: string): Error {
  const reason = text.trim()
  const known = RULES.find(([pattern]) => pattern.test(reason))?.[1]
  return known ? new UserError(t(known), { code: known }) : new ServiceRefusal('Hyperliquid', reason)
}

export const unreadable = (cause?: unknown) => new UserError(t('unreadable'), { code: 'unreadable', cause })

/** The `response` of an accepted action. */
export function accepted(reply: unknown): unknown {
  const { status, response } = asRecord(reply)
  if (status === 'ok') return response
  if (typeof status !== 'string') throw withFate(unreadable(), 'unsure')
  const reason = asText(response) || 'request refused'
  // A browser repeats a request whose connection broke, and the venue then refuses the copy of what it has just done.
  throw /duplicate nonce|nonce.*already/i.test(reason)
    ? withFate(describeError(reason), 'unsure')
    : describeError(reason)
}

export interface HlOrderStatus {
  readonly filled?: { readonly totalSz: number; readonly avgPx: number }
  readonly error?: Error
}

/** One for each order. Throws when the first was refused: a later one's refusal leaves the first standing. */
export function orderStatuses(reply: unknown): HlOrderStatus[] {
  const statuses = asList(asRecord(asRecord(accepted(reply))['data'])['statuses']).map(statusOf)
  if (statuses[0]?.error) throw statuses[0].error
  return statuses
}

function statusOf(status: unknown): HlOrderStatus {
  const { filled, error } = asRecord(status)
  if (error !== undefined) return { error: describeError(asText(error)) }
  const { totalSz, avgPx } = asRecord(filled)
  return filled ? { filled: { totalSz: asNumber(totalSz) ?? 0, avgPx: asNumber(avgPx) ?? 0 } } : {}
}
