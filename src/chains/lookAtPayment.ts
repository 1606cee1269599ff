// What became of a payment that this page didn't see end, on whatever network it went.

import { effectiveNetworks } from '#app/settings/networks.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import type { TransactionState } from './broadcastAndFollow.ts'
import { lookupOnEachNode } from './evm/broadcastOutcome.ts'
import { lookAtSent } from './evm/lookAtSent.ts'
import { DROPPED_AFTER_MS, FORGOTTEN_AFTER_MS } from './evm/pendingOutcome.ts'
import { getSent } from './evm/sentLedger.ts'
import { endPayment, isOpenPayment, type Payment, type PaymentEnd } from './payments.ts'

export interface PaymentLook {
  /**
   * How it ended, or stands. "replaced": what the person sent later takes its place; "dropped": the network has forgotten it.
   * Either can still turn out otherwise. "over": no block can take it any more, and nobody can tell whether one has.
   */
  readonly is: PaymentEnd['is'] | 'pending' | 'replaced' | 'dropped' | 'unknown' | 'over'
  /** Another payment of the account takes its place: only one of the two can land. */
  readonly givesWay?: boolean | undefined
  /** The hash of the transaction that settled it, where that isn't the first one. */
  readonly hash?: string | undefined
  /** On EVM networks: how many transactions of the payer are in blocks. */
  readonly latestNonce?: number | null
}

/** Whether it can still land, as far as anybody knows. */
export const mayLand = ({ is }: PaymentLook): boolean => is === 'pending' || is === 'unknown'

/** How it ended, as a look at the network would say it. */
export function recordedLook({ end }: Payment): PaymentLook | undefined {
  return end && { is: end.is, hash: end.hash }
}

/** Whether its end can still turn out otherwise: whoever has an operation can submit it, also once it counts as not sent. */
export const isFollowed = (payment: Payment): boolean =>
  isOpenPayment(payment) ||
  (payment.isOperation === true && payment.end?.is === 'unsent' && Date.now() - payment.at < OPERATION_MS)

/** Asks the network, by default as the settings have it, and writes an end down. Never throws. */
export async function lookAtPayment(payment: Payment, asked?: ChainDescriptor): Promise<PaymentLook> {
  const known = recordedLook(payment)
  if (known && !isFollowed(payment)) return known
  try {
    const networks = asked ? [asked] : effectiveNetworks(useSettingsStore.getState())
    const chain = networks.find(({ id }) => id === payment.network)
    if (chain?.kind === 'evm' && !payment.isOperation) return await lookAtEvmPayment(chain, payment)
    const look = payment.isOperation ? await lookAtOperation(payment) : await lookAtCoin(payment, chain)
    // An end that is stored changes only for a transaction that was found on chain.
    if (known && look.hash === undefined) return known
    const { hash, givesWay } = look
    const is = look.is === 'expired' ? 'unsent' : look.is === 'missing' ? 'unknown' : look.is
    if (is === 'done' || is === 'reverted' || is === 'canceled' || is === 'unsent')
      await endPayment(payment.id, { is, at: Date.now(), ...(hash && { hash }) }).catch(() => undefined)
    return { is, hash, givesWay }
  } catch {
    return known ?? { is: 'unknown' }
  }
}

async function lookAtEvmPayment(chain: ChainDescriptor, { id, hash, at }: Payment): Promise<PaymentLook> {
  const sent = await getSent(id)
  const look = sent && (await lookAtSent(chain, sent))
  if (look) {
    const { latestNonce } = look
    if ('minedHash' in look) return { is: MINED[look.state], hash: look.minedHash, latestNonce }
    return { is: 'isOver' in look ? 'over' : look.state, latestNonce }
  }
  // The list of transactions is shorter than that of payments. Without the nonce, silence proves nothing.
  const status = await lookupOnEachNode(chain, hash as Hex)
  const end = status === 'success' ? 'done' : status === 'reverted' ? 'reverted' : undefined
  if (end) await endPayment(id, { is: end, at: Date.now() }).catch(() => undefined)
  if (end) return { is: end }
  const age = status === 'missing' ? Date.now() - at : 0
  if (age > FORGOTTEN_AFTER_MS) return { is: 'over' }
  const isLost = age > DROPPED_AFTER_MS
  return { is: isLost ? 'dropped' : status === 'pending' ? 'pending' : 'unknown' }
}

/** In the words of the ledger of EVM transactions. */
const MINED = { confirmed: 'done', failed: 'reverted', cancelled: 'canceled' } as const

/** The same as a network's client says it. */
export interface Look extends Omit<PaymentLook, 'is'> {
  readonly is: PaymentLook['is'] | TransactionState['is']
}

/** Filled by the rooms that sign operations: by what the operation's hash means. */
export const operationLooks = new Set<(payment: Payment) => Promise<Look | undefined>>()

/** No operation is followed for longer. Its room keeps it for at least that long. */
const OPERATION_MS = 3_600_000

async function lookAtOperation(payment: Payment): Promise<Look> {
  const { lookAtSponsoredPayment } = await import('./sponsor/lookAtSponsoredPayment.ts')
  for (const look of [lookAtSponsoredPayment, ...operationLooks]) {
    const found = await look(payment)
    if (found) return found
  }
  return { is: Date.now() - payment.at > OPERATION_MS ? 'over' : 'missing' }
}

/** Solana, and the coins beyond the EVM networks. */
async function lookAtCoin(payment: Payment, chain: ChainDescriptor | undefined): Promise<Look> {
  if (chain?.kind === 'solana')
    return (await import('./solana/lookAtSolanaPayment.ts')).lookAtSolanaPayment(chain, payment)
  const { findCoinPayment } = await import('./findCoinPayment.ts')
  return findCoinPayment(payment)
}

/** What the next payment has to know of those like it, which `concerns` picks. "unknown" can't land any more, but may have. */
export type EarlierPayment = 'open' | 'arrived' | 'unknown'

/** How long a payment that landed unseen is still reported. */
const NEWS_MS = 24 * 3_600_000

export interface Earlier {
  readonly is: EarlierPayment
  readonly payment: Payment
  /** Where it can be looked at. An operation has no page before a transaction carries it. */
  readonly hash: string | undefined
  /** While it is open, another payment takes its place: only one of the two can land. */
  readonly givesWay?: boolean | undefined
}

/**
 * The person's earlier payment whose end they haven't seen: after a reload, a lock or in another tab it looks as if it had
 * never been made.
 */
export async function earlierPayment(
  payments: readonly Payment[],
  concerns: (payment: Payment) => boolean,
  chain?: ChainDescriptor,
): Promise<Earlier | undefined> {
  let found: Earlier | undefined
  for (const payment of payments) {
    if (payment.seen || !concerns(payment)) continue
    if (!isOpenPayment(payment) && Date.now() - payment.at > NEWS_MS) continue
    const look = await lookAtPayment(payment, chain)
    const hash = look.hash ?? (payment.isOperation ? undefined : payment.hash)
    if (mayLand(look)) return { is: 'open', payment, hash, givesWay: look.givesWay }
    if (look.is === 'done') found ??= { is: 'arrived', payment, hash }
    if (look.is === 'over') found ??= { is: 'unknown', payment, hash }
  }
  return found
}
