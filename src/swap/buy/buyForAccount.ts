import { Declined } from '#app/ui/flow/flow.ts'
import { isSameAsset } from '#core/chains/nativeToken.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { OnProgress, Outcome } from '#lib/outcome.ts'
import { executeQuote } from '#swap/execute/executeQuote.ts'
import { swapPayment } from '#swap/review/quotedTrade.ts'

import { type BuyOrder, noRoute, quoteBuy } from './quoteBuy.ts'
import { buyT as t } from './texts.ts'

/** One account's share of a multi-buy: the best route, without a review but not without the honeypot test. */
export async function buyForAccount(order: BuyOrder, onProgress: OnProgress): Promise<Outcome | Declined> {
  const { account, pay, token } = order
  if (
    isSameAsset(
      { chainId: pay.chainId, token: pay.address },
      { chainId: token.chainId, token: token.address },
    )
  )
    return new Declined(t('multi.err.alreadyHolds', token))
  onProgress({ doing: t('multi.status.quoting') })
  const plan = await quoteBuy(order)
  if (plan instanceof Declined) return plan
  if (!('quotes' in plan) || !plan.quotes[0]) return noRoute(order)
  const exit = await plan.exit
  if (exit?.blocking) return new Declined(exit.message)
  return executeQuote(plan.quotes[0], {
    account,
    keyring,
    request: plan.request,
    paid: swapPayment({ ...plan, pay, out: token }, plan.quotes[0]),
    intent: order,
    onProgress,
  })
}
