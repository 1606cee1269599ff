// Versions 2 and 3 can pass over a note that doesn't open. Its money is then gone for good, so that takes the person's
// consent, and never happens where nothing would be gained by it.

import { isAddressEqual } from 'viem'

import { MAX_FOLD } from '#core/privacy/confidential/confidentialProtocol.ts'
import type { PendingEntry, UpdateRequest } from '#privacy/confidential/ConfidentialVersion.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { protocolT as t } from '#privacy/confidential/protocolTexts.ts'

export type UpdatePlan =
  /** `final`: the request can be carried out in this update. Otherwise it can only make room. */
  | { readonly is: 'go'; readonly take: number; readonly final: boolean; readonly skips: PendingEntry[] }
  | { readonly is: 'ask'; readonly entries: PendingEntry[] }
  | { readonly is: 'refuse'; readonly reason: string }

export function planUpdate(
  available: bigint,
  entries: readonly PendingEntry[],
  amount: bigint,
  confirmedSkips: readonly bigint[] = [],
): UpdatePlan {
  const first = entries.slice(0, MAX_FOLD)
  const fundsAfter = (count: number) => available + sumOf(first.slice(0, count))
  const isSkipped = ({ kind }: PendingEntry) => kind === 'skipped'
  const isUnconfirmed = (entry: PendingEntry) => isSkipped(entry) && !confirmedSkips.includes(entry.index)

  const readable = countUntil(first, isSkipped)
  if (amount > 0n && fundsAfter(readable) >= amount)
    return { is: 'go', take: readable, final: true, skips: [] }

  const agreed = countUntil(first, isUnconfirmed)
  let take = 0
  while (take < agreed && (amount === 0n || fundsAfter(take) < amount)) take++
  while (take < agreed && first[take]?.kind !== 'skipped') take++
  // Don't give up an unreadable payment at the end of the batch when no readable one follows it.
  while (take > 0 && first[take - 1]?.kind === 'skipped' && sumOf(entries.slice(take)) === 0n) take--

  const skips = first.slice(0, take).filter(isSkipped)
  if (fundsAfter(take) >= amount && (amount > 0n || take > 0 || first.length === 0))
    return { is: 'go', take, final: true, skips }
  if (agreed < first.length) return { is: 'ask', entries: first.filter(isUnconfirmed) }
  if (take > 0 && entries.length > MAX_FOLD) return { is: 'go', take, final: false, skips }
  return { is: 'refuse', reason: t(take < agreed ? 'onlyDestroys' : 'notEnough') }
}

/** How many updates it takes until the amount can be paid. */
export function stepsToReach(available: bigint, entries: readonly PendingEntry[], amount: bigint): number {
  let steps = 1
  while (steps * MAX_FOLD < entries.length && available + sumOf(entries.slice(0, steps * MAX_FOLD)) < amount)
    steps += 1
  return steps
}

export function updateAmountOf({ send, withdraw }: UpdateRequest): bigint {
  return (send?.amount ?? 0n) + (withdraw?.amount ?? 0n)
}

/** What the balance loses by it: a payment to oneself comes back. */
export function lossOf({ send, withdraw }: UpdateRequest, owner: Hex): bigint {
  return (withdraw?.amount ?? 0n) + (send && !isAddressEqual(send.to, owner) ? send.amount : 0n)
}

export function sumOf(entries: readonly Pick<PendingEntry, 'amount'>[]): bigint {
  return entries.reduce((sum, { amount }) => sum + amount, 0n)
}

function countUntil(entries: readonly PendingEntry[], ends: (entry: PendingEntry) => boolean): number {
  const at = entries.findIndex(ends)
  return at === -1 ? entries.length : at
}
