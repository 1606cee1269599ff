// Out of Monero in two legs: the exchange pays SOL into a deposit of the intents network. SOL that can't be swapped
// comes back to the account's own Solana address.

import { isSolanaAddress } from '#core/chains/solana/solanaAddress.ts'
import { SOL_INTENT_ASSET } from '#intents/core/fixedAssets.ts'
import type { IntentAsset } from '#intents/core/intentTokens.ts'
import { type IntentQuote, intentQuote } from '#intents/intentQuote.ts'
import { intentStatus } from '#intents/intentStatus.ts'
import { displayNumber, uiToBaseUnits } from '#lib/amounts/displayNumber.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { UserError } from '#lib/UserError.ts'
import type { HopStatus } from '#privacy/swaps/core/swapRail.ts'

import { ExolixProvider } from './ExolixProvider.ts'
import { swapRailT as t } from './texts.ts'

/** The second leg is quoted on this share of the SOL, in percent: the exchange may deliver a little less than it quoted. */
const HOP_FLEX_PERCENT = 97n
const flexShare = Number(HOP_FLEX_PERCENT) / 100

/** Ten blocks of Monero, and the exchange's own time. */
const FIRST_LEG_MS = 60 * 60_000

const MONERO_TO_SOL = { coinFrom: 'XMR', networkFrom: 'XMR', coinTo: 'SOL', networkTo: 'SOL' }

export interface MoneroExit {
  /** XMR, as decimal text. */
  readonly amount: string
  readonly destination: IntentAsset
  /** On the destination's chain. */
  readonly recipient: string
  /** The account's own Solana address. */
  readonly solRefund: string
  readonly deadlineHours: number
  /** Where the exchange sends XMR back. */
  readonly xmrRefund?: string | undefined
}

export interface MoneroExitQuote {
  /** In whole units of the destination. */
  readonly out: number
  /** In XMR. */
  readonly min: number
  readonly max: number | undefined
  readonly etaSec: number | undefined
}

export interface MoneroExitOrder {
  readonly exolixId: string
  readonly depositAddress: string
  /** XMR, as decimal text. */
  readonly depositAmount: string
  /** Where the exchange pays the SOL. */
  readonly hopDeposit: string
  readonly expected: number
  /** ISO time: XMR sent later could arrive as SOL after the second leg has closed. */
  readonly deadline?: string
  readonly statusUrl?: string
}

/** Throws only when the exchange is silent, or the second leg has no price. */
export async function quoteXmrIn(
  exit: MoneroExit,
  fetch: Fetch = serviceFetch.route,
  exchange = new ExolixProvider(fetch),
): Promise<MoneroExitQuote | undefined> {
  if (!isSolanaAddress(exit.solRefund)) return undefined
  const first = await exchange.quote({ ...MONERO_TO_SOL, amount: exit.amount })
  if (!first || !(first.toAmount > 0)) return undefined
  const second = await askIntents(exit, first.toAmount, true, fetch)
  const { minAmount, maxAmount } = first
  return {
    out: outputOf(second, exit.destination),
    min: minAmount,
    max: maxAmount > 0 && Number.isFinite(maxAmount) ? maxAmount : undefined,
    etaSec: second.timeEstimateSec ?? undefined,
  }
}

/** Reserves both legs. The person then pays the exchange's Monero address. */
export async function createXmrIn(
  exit: MoneroExit,
  fetch: Fetch = serviceFetch.route,
  exchange = new ExolixProvider(fetch),
): Promise<MoneroExitOrder> {
  if (!isSolanaAddress(exit.solRefund)) throw new UserError(t('hopNoSolana'))
  const priced = await exchange.quote({ ...MONERO_TO_SOL, amount: exit.amount })
  if (!priced || !(priced.toAmount > 0)) throw new UserError(t('exitNoQuote'))
  if (Number(exit.amount) < priced.minAmount) throw new UserError(t('exitBelowMin'))
  const second = await askIntents(exit, priced.toAmount, false, fetch)
  const { depositAddress: hopDeposit, depositMemo } = second
  const closesAtMs = Date.parse(second.deadline ?? '')
  // The exchange can't attach a memo.
  if (!hopDeposit || depositMemo !== null || !isSolanaAddress(hopDeposit))
    throw new UserError(t('exitNoDeposit'))
  const first = await exchange.createOrder({
    ...MONERO_TO_SOL,
    amount: exit.amount,
    withdrawalAddress: hopDeposit,
    ...(exit.xmrRefund && { refundAddress: exit.xmrRefund }),
  })
  const { orderId, depositAddress, depositAmount, toAmount, statusUrl } = first
  const share = toAmount > 0 ? Math.min(1, toAmount / priced.toAmount) : 1
  return {
    exolixId: orderId,
    depositAddress,
    depositAmount,
    hopDeposit,
    expected: outputOf(second, exit.destination) * share,
    ...(closesAtMs && { deadline: new Date(closesAtMs - FIRST_LEG_MS).toISOString() }),
    ...(statusUrl && { statusUrl }),
  }
}

/** The exchange's words until it has paid, then "delivering" and the intents network's last word, in capitals. */
export async function xmrInStatus(
  exolixId: string,
  hopDeposit: string,
  fetch: Fetch = serviceFetch.route,
  exchange = new ExolixProvider(fetch),
): Promise<HopStatus> {
  const first = await exchange.status(exolixId)
  if (!/success/i.test(first.status)) return { status: first.status }
  const { status, destinationTx } = await intentStatus(hopDeposit, null, fetch)
  if (status === 'SUCCESS') return { status, ...(destinationTx !== null && { hash: destinationTx }) }
  return { status: status === 'REFUNDED' || status === 'FAILED' ? status : 'delivering' }
}

function askIntents(
  { destination, recipient, solRefund, deadlineHours }: MoneroExit,
  sol: number,
  dry: boolean,
  fetch: Fetch,
): Promise<IntentQuote> {
  return intentQuote(
    {
      origin: SOL_INTENT_ASSET,
      destination,
      amountRaw: (uiToBaseUnits(sol, SOL_INTENT_ASSET.decimals) * HOP_FLEX_PERCENT) / 100n,
      refundTo: solRefund,
      recipient,
      deadlineHours,
      dry,
      swapType: 'FLEX_INPUT',
    },
    fetch,
  )
}

const outputOf = ({ amountOut }: IntentQuote, { decimals }: IntentAsset) =>
  displayNumber(amountOut, decimals) / flexShare
