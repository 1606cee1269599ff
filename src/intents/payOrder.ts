import { INTENTS_RELAY } from '#config/deployment/intents.ts'
import { type OnProgress, type Outcome, type Settled, unsent } from '#lib/outcome.ts'
import { isUserError, UserError } from '#lib/UserError.ts'

import { type IntentsOrder, isPayable, orderId } from './core/intentsOrder.ts'
import { type IntentsLedger, refreshBalances } from './intentsLedger.ts'
import { intentSubmitDeposit } from './intentSubmitDeposit.ts'
import { intentsT as t } from './texts.ts'

/**
 * Pays an order of the ledger at most once, with any chain's pipeline as `send`. The signed hash claims the order in one
 * store transaction before the broadcast: of two tabs only one broadcasts, and a reload finds the order paid. Only
 * "unsent" and "reverted" give the claim back. `base` is the service that the order was made at. Never throws, unless
 * `send` does.
 */
export async function payOrder(
  ledger: IntentsLedger,
  order: IntentsOrder,
  send: (onProgress: OnProgress) => Promise<Outcome>,
  onProgress?: OnProgress,
  base = INTENTS_RELAY,
): Promise<Outcome> {
  const id = orderId(order)
  const assertPayable = (orders: readonly IntentsOrder[]) => {
    const stored = orders.find((one) => orderId(one) === id)
    if (!stored || !isPayable(stored, Date.now()))
      throw new UserError(t('order.closed'), { code: 'intents-closed' })
  }
  let claimed: string | undefined
  const claim = async (depositTx: string) => {
    await ledger.change((orders) => {
      assertPayable(orders)
      return orders.map((one) =>
        orderId(one) === id ? { ...one, depositTx, depositUnconfirmed: true } : one,
      )
    })
    claimed = depositTx
  }
  const record = async (outcome: Outcome) => {
    // If this write fails the claim stands, which errs on the side of not paying again.
    await ledger.patch(id, (stored) => afterOutcome(stored, outcome, claimed)).catch(console.error)
    if (outcome.is === 'unsent') return
    if (outcome.is !== 'reverted')
      void intentSubmitDeposit(outcome.hash, order.depositAddress, order.depositMemo, undefined, base)
    refreshBalances()
  }

  try {
    assertPayable(await ledger.read())
  } catch (error) {
    return unsent(error)
  }
  const outcome = await send(({ waitUntil, ...progress }) => {
    if (waitUntil && progress.hash) waitUntil(claim(progress.hash))
    onProgress?.(progress)
  })
  await record(outcome)
  if (outcome.is !== 'unsure') return outcome
  const checkStatus = async (): Promise<Settled | undefined> => {
    const settled = await outcome.checkStatus()
    if (settled) await record(settled)
    return settled
  }
  return { ...outcome, checkStatus }
}

const NO_DOUBT = { depositUnconfirmed: undefined, depositOverdue: undefined }

function afterOutcome(order: IntentsOrder, outcome: Outcome, claimed: string | undefined): IntentsOrder {
  if (outcome.is === 'done') return { ...order, depositTx: outcome.hash, ...NO_DOUBT }
  if (outcome.is === 'unsure') return { ...order, depositTx: outcome.hash, depositUnconfirmed: true }
  // Another tab's claim is not ours to give back.
  if (order.depositTx !== claimed) return order
  if (isUserError(outcome.error, 'earlier-landed') && order.refusedTx)
    return { ...order, depositTx: order.refusedTx, depositUnconfirmed: true }
  const refusedTx = outcome.is === 'unsent' ? (claimed ?? order.refusedTx) : undefined
  return { ...order, depositTx: undefined, ...NO_DOUBT, refusedTx }
}
