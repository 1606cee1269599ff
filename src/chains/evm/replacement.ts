import { estimateGas, getBalance } from 'viem/actions'

import { joinSentences } from '#app/i18n/joinSentences.ts'
import { localizePendingNote } from '#app/i18n/localizeTransactionText.ts'
import { transactionT } from '#app/i18n/transactionTexts.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import { evmClient } from './evmClient.ts'
import { type EvmTransaction, PLAIN_TRANSFER_GAS } from './examineCall.ts'
import { type FeeFields, feeCap, transactionFees } from './networkFees.ts'
import { isOpen } from './sentLedger.ts'
import type { SentAttempt, SentTxRecord, StoredFees } from './sentTransaction.ts'

// A waiting transaction is sped up or cancelled by another one with its nonce and a higher fee: one of them gets into a
// block, never both.

export type ReplacementKind = 'speedup' | 'cancel'

/** The original and five that replace it. */
const MOST_ATTEMPTS = 6

export function lastAttempt({ attempts }: Pick<SentTxRecord, 'attempts'>): SentAttempt | undefined {
  return attempts.at(-1)
}

/** `reason` is in the user's language. */
export function canReplace(
  record: SentTxRecord,
  latestNonce: number | null,
  kind: ReplacementKind,
): { ok: true } | { ok: false; reason: string } {
  const no = (reason: string) => ({ ok: false, reason }) as const
  if (!record.replaceable) {
    const why = record.notReplaceableReason
    return no(why ? localizePendingNote(why) : transactionT('pending.no.generic'))
  }
  if (kind === 'speedup' && record.attempts.some((attempt) => attempt.kind === 'cancel'))
    return no(transactionT('pending.no.cancelSent'))
  if (!isOpen(record)) return no(transactionT('pending.no.settled'))
  if (latestNonce === null) return no(transactionT('pending.no.noAnswer'))
  if (latestNonce > record.nonce) return no(transactionT('pending.no.mined'))
  if (record.attempts.length >= MOST_ATTEMPTS) return no(transactionT('pending.no.tooMany'))
  return { ok: true }
}

export function feesFromStored(fees: StoredFees): FeeFields {
  return fees.type === 'legacy'
    ? { type: 'legacy', gasPrice: BigInt(fees.gasPrice) }
    : {
        type: 'eip1559',
        maxFeePerGas: BigInt(fees.maxFeePerGas),
        maxPriorityFeePerGas: BigInt(fees.maxPriorityFeePerGas),
      }
}

export function feesToStored(fees: FeeFields): StoredFees {
  return fees.type === 'legacy'
    ? { type: 'legacy', gasPrice: String(fees.gasPrice) }
    : {
        type: 'eip1559',
        maxFeePerGas: String(fees.maxFeePerGas),
        maxPriorityFeePerGas: String(fees.maxPriorityFeePerGas),
      }
}

export function feeCostWei(fees: FeeFields, gas: bigint): bigint {
  return gas * feeCap(fees)
}

/** Fees with which nodes let a transaction take another one's place. */
export function bumpFees(old: FeeFields, suggestion: FeeFields | null): FeeFields {
  const suggested = suggestion ? feeCap(suggestion) : 0n
  if (old.type === 'legacy') return { type: 'legacy', gasPrice: highest(leastBump(old.gasPrice), suggested) }
  const tip = suggestion?.type === 'eip1559' ? suggestion.maxPriorityFeePerGas : 0n
  const maxPriorityFeePerGas = highest(leastBump(old.maxPriorityFeePerGas), tip)
  const maxFeePerGas = highest(leastBump(old.maxFeePerGas), suggested, maxPriorityFeePerGas)
  return { type: 'eip1559', maxFeePerGas, maxPriorityFeePerGas }
}

/** Nodes ask for a tenth more; an eighth is enough for all of them. */
function leastBump(fee: bigint): bigint {
  return (fee * 1125n) / 1000n + 1n
}

function highest(...amounts: readonly bigint[]): bigint {
  return amounts.reduce((most, amount) => (amount > most ? amount : most), 0n)
}

export function originalGas({ attempts }: Pick<SentTxRecord, 'attempts'>): bigint {
  const original = attempts.find(({ kind }) => kind === 'original') ?? attempts[0]
  return original ? BigInt(original.gas) : PLAIN_TRANSFER_GAS
}

/** An empty transfer to oneself. Null when no node estimates it. */
export async function estimateCancelGas(chain: ChainDescriptor, address: Hex): Promise<bigint | null> {
  try {
    return await estimateGas(evmClient(chain), { account: address, to: address, value: 0n, prepare: false })
  } catch {
    return null
  }
}

export function cancelGasLimit(estimate: bigint | null, original: bigint = PLAIN_TRANSFER_GAS): bigint {
  if (estimate === null || estimate <= PLAIN_TRANSFER_GAS) return PLAIN_TRANSFER_GAS
  const most = highest(10n * PLAIN_TRANSFER_GAS, original)
  return estimate > most ? most : estimate
}

export async function balanceOrNull(chain: ChainDescriptor, address: Hex): Promise<bigint | null> {
  try {
    return await getBalance(evmClient(chain), { address })
  } catch {
    return null
  }
}

export interface ReplacementCheck {
  /** "confirm" wants the user's own agreement. */
  readonly level: 'ok' | 'confirm' | 'refuse'
  /** In the user's language. */
  readonly reason?: string
}

const REFUSE_TIMES = 20n
const CONFIRM_TIMES = 3n
const CONFIRM_BALANCE_PCT = 10n
const CONFIRM_PAYMENT_PCT = 50n

/** Fees bump each other up, and a lying node can suggest anything: a fee out of proportion is questioned or refused. */
export function checkReplacementFee(fee: {
  readonly next: FeeFields
  readonly original: FeeFields
  readonly suggestion: FeeFields | null
  readonly gas: bigint
  readonly balanceWei: bigint | null
  readonly paymentWei: bigint | null
}): ReplacementCheck {
  const { next, original, suggestion, gas, balanceWei, paymentWei } = fee
  const cap = feeCap(next)
  const cost = feeCostWei(next, gas)
  const least = leastBump(feeCap(original))
  if (balanceWei !== null && cost > balanceWei)
    return { level: 'refuse', reason: transactionT('pending.fee.overBalance') }
  if (cap > least * REFUSE_TIMES)
    return { level: 'refuse', reason: transactionT('pending.fee.overRefuse', { n: REFUSE_TIMES }) }

  const reasons: string[] = []
  const n = CONFIRM_TIMES
  if (cap > least * n) reasons.push(transactionT('pending.fee.overOriginal', { n }))
  if (!suggestion) reasons.push(transactionT('pending.fee.noSuggestion'))
  else if (feeCap(suggestion) <= 0n) reasons.push(transactionT('pending.fee.zeroSuggestion'))
  else if (cap > feeCap(suggestion) * n) reasons.push(transactionT('pending.fee.overNetwork', { n }))
  if (balanceWei === null) reasons.push(transactionT('pending.fee.balanceUnread'))
  else if (cost * 100n > balanceWei * CONFIRM_BALANCE_PCT)
    reasons.push(transactionT('pending.fee.overBalancePct', { pct: CONFIRM_BALANCE_PCT }))
  if (paymentWei !== null && paymentWei > 0n && cost * 100n > paymentWei * CONFIRM_PAYMENT_PCT)
    reasons.push(transactionT('pending.fee.overHalfPayment'))
  return reasons.length > 0 ? { level: 'confirm', reason: joinSentences(...reasons) } : { level: 'ok' }
}

/** `cancelEstimate` is what `estimateCancelGas` found. */
export function buildReplacementTx(
  record: SentTxRecord,
  kind: ReplacementKind,
  fees: FeeFields,
  cancelEstimate: bigint | null = null,
): EvmTransaction {
  const { from, to, value, data, nonce, evmChainId: chainId } = record
  const gas = originalGas(record)
  const place = { chainId, nonce, ...transactionFees(fees) }
  return kind === 'cancel'
    ? { ...place, to: from, value: 0n, data: '0x', gas: cancelGasLimit(cancelEstimate, gas) }
    : { ...place, to, value: BigInt(value), data: data || '0x', gas }
}
