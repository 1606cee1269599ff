import { feeShortOn } from '#app/i18n/FeeShort.ts'
import type { NetworkFee } from '#core/chains/networkFee.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { withTimeout } from '#lib/withTimeout.ts'

import { type IntentTrade, previewTrade } from './openOrder.ts'
import type { Payer } from './payIntentsDeposit.ts'

/** What a network takes for a deposit. Nothing, where ZELVAR pays it. */
export interface DepositFee extends NetworkFee {
  readonly chainId: string
}

/** Nobody waits for a quote because a node is slow. */
const MOST_MS = 1000

/**
 * A quote together with the fee of its deposit. Rejects where the coin for that is missing. Any other refusal
 * may come from a node that counts a payment still on its way, and the form knows more.
 */
export async function withDepositFee<Quote extends object>(
  quoting: Promise<Quote>,
  reading: Promise<DepositFee> | undefined,
): Promise<Quote & { depositFee?: DepositFee | undefined }> {
  const looked = reading?.then(
    (depositFee) => ({ depositFee, refusal: undefined }),
    (refusal: unknown) => ({ depositFee: undefined, refusal }),
  )
  const quote = await quoting
  const { depositFee, refusal } = (looked && (await withTimeout(looked, MOST_MS))) ?? {}
  if (feeShortOn(refusal)) throw refusal
  return { ...quote, depositFee }
}

/** A price, with the fee of the deposit where that is known before there is an order. */
export const previewWithFee = (
  trade: IntentTrade,
  account: WalletAccount,
  feeOf: Payer['feeOf'],
  signal?: AbortSignal,
) =>
  withDepositFee(
    previewTrade(trade, signal),
    feeOf?.({ account, amount: amountText(trade.amountRaw, trade.origin.decimals) }),
  )
