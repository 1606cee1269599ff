import { typedAmount } from '#chains/typedAmount.ts'
import { UserError } from '#lib/UserError.ts'

import { amountOf, type CoinSendPlan, type CoinSendRequest, partiesOf } from './coinSend.ts'
import { coinSendT as t } from './texts.ts'

export interface TypedPlan extends CoinSendPlan {
  /** Trimmed; may be empty. */
  readonly memo: string
}

/** The plan of a chain whose state is read only when it signs: what was typed, checked, without asking the network. */
export function typedPlan(
  request: CoinSendRequest,
  coin: Parameters<typeof partiesOf>[1] & { symbol: string; decimals: number; feeUi: number },
): TypedPlan {
  const parties = partiesOf(request, coin)
  const amount = typedAmount(request.amountText, coin.decimals)
  if (amount === 0n) throw new UserError(t('enterAmount'))
  return { ...parties, ...amountOf(amount, coin), feeUi: coin.feeUi, memo: request.memo?.trim() ?? '' }
}
