// What the wallet, the wrapper contracts and the proofs of all three versions agree on.

import { hashWordsToField } from '#core/privacy/hashWords.ts'

/** A sealed payment from another account, a public deposit, an unused slot of a proof. */
export const PENDING_KIND = { NOTE: 0, CLEAR: 1, EMPTY: 2 } as const

/** The most queued entries that one update folds in. */
export const MAX_FOLD = 8

/** Every amount and balance is below it, so that sums never wrap around the field. */
export const AMOUNT_BOUND = 2n ** 120n

/** A queue word has its kind in the top two bits. */
export function splitPendingWord(word: bigint): { kind: number; value: bigint } {
  return { kind: Number(word >> 254n), value: BigInt.asUintN(254, word) }
}

export function feeV1(amount: bigint): bigint {
  return (amount * 10n) / 10_000n
}

/** Also of version 3. */
export function feeV2(amount: bigint): bigint {
  return (amount * 35n) / 10_000n
}

/** Binds an account's blinding and self-encryption to one wrapper on one chain. */
export function contextV1(chainId: number | bigint, wrapper: string): bigint {
  return hashWordsToField(chainId, wrapper)
}

/** Also to the account, since one offline key may serve several. */
export function contextV2(chainId: number | bigint, wrapper: string, account: string): bigint {
  return hashWordsToField(chainId, wrapper, account)
}
