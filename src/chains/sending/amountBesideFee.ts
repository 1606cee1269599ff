import { typedAmount } from '#chains/typedAmount.ts'
import { UserError } from '#lib/UserError.ts'

import type { CoinSendRequest } from './coinSend.ts'
import { coinSendT as t } from './texts.ts'

/** What to send of a coin that also pays the fee: the typed amount, or all that the fee leaves. */
export function amountBesideFee(
  { amountText, sendMax }: CoinSendRequest,
  { balance, fee, symbol, decimals }: { balance: bigint; fee: bigint; symbol: string; decimals: number },
): bigint {
  const amount = sendMax ? balance - fee : typedAmount(amountText, decimals)
  if (amount <= 0n) throw new UserError(t('tooLittle'))
  if (amount + fee > balance) throw new UserError(t('shortWithFee', { symbol }))
  return amount
}
