import { type SentTxOutcome, isSettledOutcome } from '#chains/evm/pendingOutcome.ts'
import { isOpen } from '#chains/evm/sentLedger.ts'
import type { SentTxRecord } from '#chains/evm/sentTransaction.ts'

const SETTLED_SHOWN_MS = 10 * 60_000

/** The payments of an account that are on their way, and for a while those that have ended. */
export function shownSends(records: readonly SentTxRecord[], from: string, now: number): SentTxRecord[] {
  return records.filter(
    (record) =>
      from !== '' &&
      record.from.toLowerCase() === from.toLowerCase() &&
      !record.dismissed &&
      (isOpen(record) || now - (record.outcome?.at ?? 0) < SETTLED_SHOWN_MS),
  )
}

/** What is written down about an ended payment, as a look at the network would say it. */
export function recordedOutcome({ outcome }: SentTxRecord): SentTxOutcome | undefined {
  if (!outcome || outcome.state === 'replaced') return undefined
  const mined = { minedHash: outcome.hash, minedKind: outcome.kind }
  const canceled = outcome.state === 'confirmed' && outcome.kind === 'cancel'
  return { state: canceled ? 'cancelled' : outcome.state, ...mined }
}

export type SendStatus = 'checking' | `state.${SentTxOutcome['state']}` | 'state.confirmedSpedUp'

export function statusOf(outcome: SentTxOutcome | undefined): SendStatus {
  if (!outcome) return 'checking'
  const spedUp = outcome.state === 'confirmed' && 'minedKind' in outcome && outcome.minedKind === 'speedup'
  return spedUp ? 'state.confirmedSpedUp' : `state.${outcome.state}`
}

export const isEnded = (outcome: SentTxOutcome | undefined): boolean =>
  outcome !== undefined && isSettledOutcome(outcome.state)
