// What the send engines of the other chains share: `prepare…Send` makes a plan, `execute…Send` pays it once.

import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import type { OnProgress } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'

import { coinSendT as t } from './texts.ts'

export interface CoinPayer {
  readonly account: WalletAccount
  readonly keyring: KeyringCalls
  readonly fetch?: Fetch | undefined
}

export interface CoinSendRequest extends CoinPayer {
  readonly to: string
  readonly amountText: string
  /** All that the fee leaves, whatever `amountText` says. */
  readonly sendMax?: boolean
  readonly memo?: string
}

export interface CoinSendPlan {
  readonly payer: CoinPayer
  readonly from: string
  readonly toAddress: string
  readonly symbol: string
  readonly amountRaw: bigint
  readonly amountUi: number
  /** In the chain's own coin. The most that it can be, where only the network knows it. */
  readonly feeUi: number
  /** What it will be, where `feeUi` is far more. */
  readonly usualFeeUi?: number
}

export interface CoinSendOptions {
  readonly onProgress?: OnProgress | undefined
  readonly timeoutMs?: number | undefined
}

/** Throws a sentence when the account has no address here or the recipient is none. */
export function partiesOf(
  { account, keyring, fetch, to }: CoinSendRequest,
  { name, from, isValid }: { name: string; from: string | undefined; isValid: (text: string) => boolean },
): Pick<CoinSendPlan, 'payer' | 'from' | 'toAddress'> {
  if (!from) throw new UserError(t('noAddress', { name }))
  if (!isValid(to.trim())) throw new UserError(t('badAddress', { name }))
  return { payer: { account, keyring, fetch }, from, toAddress: to.trim() }
}

export const amountOf = (amountRaw: bigint, { symbol, decimals }: { symbol: string; decimals: number }) => ({
  symbol,
  amountRaw,
  amountUi: displayNumber(amountRaw, decimals),
})
