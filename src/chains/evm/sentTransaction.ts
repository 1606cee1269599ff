import { networksWith } from '#config/deployment/networks.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import type { EvmTransaction } from './examineCall.ts'

/** One transaction of a payment, with those sent later to take its place. Stored as it is. */
export interface SentTxRecord {
  /** Network, sender, nonce and first hash. */
  readonly id: string
  /** The network's id in the registry. */
  readonly chainId: string
  readonly evmChainId: number
  readonly accountId: string
  readonly from: Hex
  readonly nonce: number
  readonly to: Hex
  /** Wei in decimal. */
  readonly value: string
  readonly data: Hex
  readonly createdAt: number
  /** The oldest first. */
  readonly attempts: readonly SentAttempt[]
  readonly replaceable: boolean
  readonly notReplaceableReason?: string
  /** Signed without a network: the relay, and whoever holds its code, may bring it to a node at any time. */
  readonly offline?: boolean
  /** A later call has learned this offline one's fate or taken its nonce, so no further one counts as its retry. */
  readonly retried?: boolean
  readonly outcome?: StoredOutcome
}

export interface SentAttempt {
  readonly hash: Hex
  readonly kind: AttemptKind
  readonly at: number
  readonly gas: string
  readonly fees: StoredFees
}

export type AttemptKind = 'original' | 'speedup' | 'cancel'

/** Wei in decimal. */
export type StoredFees =
  | { readonly type: 'eip1559'; readonly maxFeePerGas: string; readonly maxPriorityFeePerGas: string }
  | { readonly type: 'legacy'; readonly gasPrice: string }

export interface StoredOutcome {
  /** A cancelling transaction that got into a block is "confirmed" with that kind. "replaced" settles nothing. */
  readonly state: 'confirmed' | 'failed' | 'replaced'
  readonly hash: Hex
  readonly kind: AttemptKind
  readonly at: number
  readonly feeWei?: string
}

export interface NewSentTx {
  readonly chainId: string
  readonly evmChainId: number
  readonly accountId: string
  /** "other": not a plain transaction of the account's own key. */
  readonly accountKind: WalletAccount['kind'] | 'other'
  readonly passkeyAccount: boolean
  readonly from: Hex
  readonly tx: Partial<EvmTransaction>
  readonly hash: Hex
  readonly at: number
}

/** What can't be sent anew is only looked up, for which the data's beginning is enough: a proof in it would fill the store. */
const KNOWN_BY = 10_000

/** Nothing when the transaction lacks what following it needs. */
export function newPendingRecord(sent: NewSentTx): SentTxRecord | undefined {
  const { chainId, evmChainId, accountId, from, tx, hash, at } = sent
  const { nonce, to, gas, data = '0x' } = tx
  const fees = storedFees(tx)
  if (nonce === undefined || !to || gas === undefined || !fees) return undefined
  const { replaceable, reason } = replaceabilityOf(sent)
  return {
    id: `${chainId}:${from.toLowerCase()}:${nonce}:${hash.toLowerCase()}`,
    chainId,
    evmChainId,
    accountId,
    from,
    nonce,
    to,
    value: String(tx.value ?? 0n),
    data: replaceable ? data : (data.slice(0, KNOWN_BY) as Hex),
    createdAt: at,
    attempts: [{ hash, kind: 'original', at, gas: String(gas), fees }],
    replaceable,
    ...(reason !== undefined && { notReplaceableReason: reason }),
  }
}

export function originalAttempt(tx: EvmTransaction, hash: Hex, at: number): SentAttempt {
  const fees = storedFees(tx) ?? { type: 'legacy', gasPrice: '0' }
  return { hash, kind: 'original', at, gas: String(tx.gas), fees }
}

function storedFees(tx: Partial<EvmTransaction>): StoredFees | undefined {
  if ('maxFeePerGas' in tx && tx.maxFeePerGas !== undefined) {
    return {
      type: 'eip1559',
      maxFeePerGas: String(tx.maxFeePerGas),
      maxPriorityFeePerGas: String(tx.maxPriorityFeePerGas ?? 0n),
    }
  }
  if ('gasPrice' in tx && tx.gasPrice !== undefined) return { type: 'legacy', gasPrice: String(tx.gasPrice) }
  return undefined
}

/** Where a waiting transaction can be replaced by one with a higher fee. */
export const REPLACEABLE_CHAINS = networksWith('replaceable')

/** The reason is kept in English and translated when it is shown. */
export function replaceabilityOf({
  passkeyAccount,
  accountKind,
  chainId,
}: Pick<NewSentTx, 'passkeyAccount' | 'accountKind' | 'chainId'>): { replaceable: boolean; reason?: string } {
  if (passkeyAccount)
    return { replaceable: false, reason: "Passkey accounts can't be sped up or cancelled from here." }
  if (accountKind !== 'hd' && accountKind !== 'imported-evm')
    return { replaceable: false, reason: "This account can't be sped up or cancelled from here." }
  if (!REPLACEABLE_CHAINS.has(chainId))
    return { replaceable: false, reason: "Speed up and cancel aren't offered on this network." }
  return { replaceable: true }
}

export function isSentTxRecord(value: unknown): value is SentTxRecord {
  const { id, chainId, from, nonce, attempts } = (value ?? {}) as Partial<Record<keyof SentTxRecord, unknown>>
  const isText = (one: unknown) => typeof one === 'string'
  return (
    [id, chainId, from].every(isText) &&
    typeof nonce === 'number' &&
    Array.isArray(attempts) &&
    attempts.every((attempt: Partial<SentAttempt> | null) => isText(attempt?.hash))
  )
}
