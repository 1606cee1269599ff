import type { Hex } from '#lib/encoding/hex.ts'

import type { TxLookup } from './broadcastOutcome.ts'
import type { AttemptKind, SentTxRecord } from './sentTransaction.ts'

export type SentTxOutcome =
  /** One of its attempts is in a block. */
  | { readonly state: SettledState; readonly minedHash: Hex; readonly minedKind: AttemptKind }
  /**
   * "replaced": another transaction took its nonce. "dropped": the network has forgotten it. Either can still turn out
   * otherwise, so neither is written down.
   */
  | { readonly state: 'pending' | 'unknown' | 'replaced' | 'dropped' }
  /** No block can take it any more, and nobody can tell whether one has. */
  | { readonly state: 'unknown'; readonly isOver: true }

type SettledState = 'confirmed' | 'cancelled' | 'failed'

export const DROPPED_AFTER_MS = 5 * 60_000

/** After some weeks many nodes no longer know what has landed. */
export const FORGOTTEN_AFTER_MS = 7 * 24 * 3_600_000

export function resolvePendingOutcome(
  statuses: ReadonlyMap<string, TxLookup['status']>,
  { attempts, nonce, createdAt, offline }: Pick<SentTxRecord, 'attempts' | 'nonce' | 'createdAt' | 'offline'>,
  latestNonce: number | null,
  now: number,
): SentTxOutcome {
  for (const { hash, kind } of attempts) {
    const status = statuses.get(hash)
    const mined = { minedHash: hash, minedKind: kind }
    if (status === 'success') return { state: kind === 'cancel' ? 'cancelled' : 'confirmed', ...mined }
    if (status === 'reverted') return { state: 'failed', ...mined }
  }
  const seen = attempts.map(({ hash }) => statuses.get(hash))
  if (seen.includes('pending')) return { state: 'pending' }
  if (seen.length === 0 || seen.some((status) => status !== 'missing') || latestNonce === null)
    return { state: 'unknown' }
  const age = now - (attempts.at(-1)?.at ?? createdAt)
  if (latestNonce > nonce)
    return age > FORGOTTEN_AFTER_MS ? { state: 'unknown', isOver: true } : { state: 'replaced' }
  return { state: !offline && age > DROPPED_AFTER_MS ? 'dropped' : 'unknown' }
}

export function isSettledOutcome(state: string): state is SettledState {
  return state === 'confirmed' || state === 'cancelled' || state === 'failed'
}

/** Probably lost, or forgotten by the node that was asked. Looked after at long intervals only. */
export function isGoneOutcome({
  state,
  isOver,
}: {
  readonly state: string
  readonly isOver?: boolean
}): boolean {
  return isOver === true || state === 'replaced' || state === 'dropped'
}

export const GONE_POLL_MS = 5 * 60_000

/** How long to wait for the next look after so many looks that brought nothing new. */
export function pendingPollDelayMs(unchanged: number): number {
  return Math.min(60_000, 8000 * 2 ** Math.min(Math.max(unchanged, 0), 3))
}
