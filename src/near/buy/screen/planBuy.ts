import { commonT } from '#app/i18n/common.ts'
import { Declined } from '#app/ui/flow/flow.ts'
import { nearFeeFor } from '#chains/near/nearFeeFact.tsx'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { type IntentsBuyQuote, quoteIntentsBuy } from '#near/buy/quoteIntentsBuy.ts'
import { type NearRouteQuote, swapGasOf } from '#near/swap/core/nearSwapRoute.ts'
import { type ExitValue, wnearValueOf } from '#near/swap/engine/quoteNearSwap.ts'
import { registrationDepositFor } from '#near/swap/engine/registration.ts'
import { type NearSwapPlan, planNearSwap } from '#near/swap/planNearSwap.ts'

import { buyT as t } from './texts.ts'
import type { BuyForm } from './useBuyForm.ts'

export interface DirectBuyPlan extends NearSwapPlan {
  readonly kind: 'direct'
  readonly exit: ExitValue | undefined
}

export interface IntentsBuyPlan extends IntentsBuyQuote {
  readonly kind: 'intents'
  readonly token: NearRouteQuote
  readonly storageYocto: bigint
  readonly feeYocto: bigint
  readonly quotedAtMs: number
  readonly exit: ExitValue | undefined
}

export type BuyPlan = DirectBuyPlan | IntentsBuyPlan

export async function planBuy(account: WalletAccount, form: BuyForm): Promise<BuyPlan | Declined> {
  const { target, payment, nearAsset } = form
  if (!target || !payment?.amount.raw)
    return new Declined(payment?.amount.missing ?? commonT('common.enterAmount'))
  const { tokenId, symbol } = target
  const { option } = payment
  const terms = { amountRaw: payment.amount.raw, slippageBps: form.fields.slippageBps }

  if (option.kind === 'near') {
    const plan = await planNearSwap(account.nearAddress, {
      ...terms,
      from: option.token,
      to: { ...target, id: tokenId },
    })
    if (!plan) return new Declined(t('buy.noPoolFor', { symbol, pay: option.symbol }))
    return {
      ...plan,
      kind: 'direct',
      exit: await wnearValueOf(tokenId, plan.quote?.outRaw ?? plan.amountRaw),
    }
  }
  if (!nearAsset) return new Declined(t('buy.noCatalogue'))
  const quotedAtMs = Date.now()
  const quote = await quoteIntentsBuy(account, { ...terms, target, source: option.source, nearAsset })
  const { token } = quote
  if (quote.buyNear === 0n) return new Declined(t('buy.onlyCoversReserve', { pay: option.symbol }))
  if (!token) return new Declined(t('buy.noPoolFor', { symbol, pay: 'NEAR' }))
  const [storageYocto, feeYocto, exit] = await Promise.all([
    registrationDepositFor(account.nearAddress, tokenId),
    nearFeeFor(swapGasOf(token.route)),
    wnearValueOf(tokenId, token.route.amountOut),
  ])
  return { ...quote, kind: 'intents', token, storageYocto, feeYocto, exit, quotedAtMs }
}
