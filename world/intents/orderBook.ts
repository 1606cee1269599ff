/*
 * Carries swap orders from deposit to payout on the world's ledgers. A timed job walks the array:
 * waiting orders have their deposit read again, processing ones are filled when due, and both
 * steps may end in a refund. SUCCESS, REFUNDED and FAILED are final, since the job picks up no
 * such order. New orders are pushed into the returned array, and the job changes them in place.
 */
import { formatUnits } from 'viem'

import type { Ground } from '#world/ground.ts'
import { amountFor, lessShare, usdOf } from '#world/routes/assets.ts'

import { type DepositPlace, depositedAt } from './deposits.ts'
import type { Listed } from './tokenList.ts'

export interface Terms {
  origin: Listed
  destination: Listed
  amountIn: bigint
  amountOut: bigint
  minAmountOut: bigint
  /** FLEX_INPUT: whatever arrives is swapped. */
  isFlexible: boolean
  recipient: string
  refundTo: string
  deadlineMs: number
}

export interface Order extends Terms {
  place: DepositPlace
  status: 'PENDING_DEPOSIT' | 'INCOMPLETE_DEPOSIT' | 'PROCESSING' | 'SUCCESS' | 'REFUNDED' | 'FAILED'
  deposited: bigint
  fillAtMs?: number
  payout?: string
  refundReason?: string
}

export const FILL_SECONDS = 10
/** The solver's margin and the wallet's fee. */
const COST_BPS = 50
/** Late deposits are still looked for, and refunded, this long after the deadline. */
const WATCHED_MS = 3_600_000

export function amountOutFor(
  { market }: Ground,
  origin: Listed,
  destination: Listed,
  amountIn: bigint,
): bigint {
  return lessShare(amountFor(market, destination, usdOf(market, origin, amountIn)), COST_BPS)
}

/** The orders of the intents network. Each is watched on its origin chain, then paid out or refunded once. */
export function createOrderBook(ground: Ground): Order[] {
  const orders: Order[] = []
  // Runs of `every` do not overlap and orders are awaited in turn, so two passes cannot pay the
  // same order.
  ground.every(1_000, async () => {
    for (const order of orders) {
      const isWaiting = order.status === 'PENDING_DEPOSIT' || order.status === 'INCOMPLETE_DEPOSIT'
      // An order with a deposit stays watched whatever the time; an empty one is dropped an hour
      // after its deadline.
      if (isWaiting && (order.deposited > 0n || ground.clock.now() < order.deadlineMs + WATCHED_MS))
        await watch(ground, order)
      else if (order.status === 'PROCESSING' && ground.clock.now() >= (order.fillAtMs ?? 0))
        await fill(ground, order)
    }
  })
  return orders
}

async function watch(ground: Ground, order: Order): Promise<void> {
  order.deposited = await depositedAt(ground, order.place, order.origin)
  const now = ground.clock.now()
  if (order.deposited === 0n) return
  // What counts is when the deposit is seen. A partial deposit that was not topped up in time is
  // also refunded here.
  if (now > order.deadlineMs) return refund(ground, order, 'DEADLINE_PASSED')
  const isEnough = order.isFlexible || order.deposited >= order.amountIn
  order.status = isEnough ? 'PROCESSING' : 'INCOMPLETE_DEPOSIT'
  order.fillAtMs = now + FILL_SECONDS * 1_000
}

async function fill(ground: Ground, order: Order): Promise<void> {
  const { origin, destination, amountIn, deposited } = order
  const now = amountOutFor(ground, origin, destination, amountIn)
  if (now < order.minAmountOut) return refund(ground, order, 'AMOUNT_LESS_THAN_MIN_AMOUNT_OUT')
  const swapped = order.isFlexible ? deposited : amountIn
  // Priced afresh for the full `amountIn`, capped at the quote, then scaled. Quoted 1000 for 100,
  // now worth 990, a flexible deposit of 50 pays 990 * 50 / 100 = 495. Multiplying first keeps the
  // bigint division from losing more than a fraction of a unit.
  const out = ((now < order.amountOut ? now : order.amountOut) * swapped) / amountIn
  const payout = await pay(ground, destination, order.recipient, out)
  if (payout === undefined) return refund(ground, order, 'WITHDRAW_FAILED')
  // For a fixed amount of 100 and a deposit of 120, the spare 20 goes back on the origin chain.
  if (deposited > swapped) await pay(ground, origin, order.refundTo, deposited - swapped)
  order.payout = payout
  order.status = 'SUCCESS'
}

async function refund(ground: Ground, order: Order, reason: string): Promise<void> {
  const paid = await pay(ground, order.origin, order.refundTo, order.deposited)
  order.refundReason = reason
  order.status = paid === undefined ? 'FAILED' : 'REFUNDED'
}

/** Nothing where the chain refuses, as for less than a new account needs. */
function pay(ground: Ground, { network, symbol, decimals }: Listed, to: string, amount: bigint) {
  return ground
    .chain(network)
    .fund(to, formatUnits(amount, decimals), symbol)
    .catch(() => undefined)
}
