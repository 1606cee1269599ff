/*
 * Hands the deposit's payment to `settleAfter` under 'intents', along with a function that
 * describes the result by the source token's chain and a one-line summary of the swap.
 */
import type { IntentsOrder } from '#intents/core/intentsOrder.ts'
import type { Outcome } from '#lib/outcome.ts'
import { settleAfter } from '#receipts/settleReceipt.ts'

import type { Source } from './readIntentsForm.ts'

/** An order's deposit carries out the agent's proposal for it. */
export function settleDeposit(
  { amount, from, to, toChain }: IntentsOrder,
  { token }: Source,
  paying: Promise<Outcome>,
): Promise<Outcome> {
  const summary = `${amount} ${from} → ${to} on ${toChain} via NEAR Intents`
  return settleAfter('intents', paying, () => ({ chainId: token.chainId, explorer: '', summary }))
}
