// What a trade without a tap must bring, by the market's prices. The service that trades has no say in it.

import { uiToBaseUnits } from '#lib/amounts/displayNumber.ts'
import { formatAmount } from '#lib/format/amount.ts'
import { isClearlyAbove } from '#orders/rules/core/ruleAction.ts'
import { priceAddressOf } from '#orders/rules/priceAddressOf.ts'
import { otherPricesNow } from '#orders/rules/pricesNow.ts'
import { promptPrices } from '#portfolio/market/prices.ts'

import { AutopilotRefusal } from './AutopilotRefusal.ts'
import { isOneDollar, type ResolvedToken } from './resolveMonadToken.ts'
import { autopilotT as t } from './texts.ts'

export const LARGEST_LOSS_BPS = 300

export interface PriceTerms {
  /** A rule's own; 1 % otherwise. */
  readonly slippageBps?: number | undefined
  /** The worst price in dollars for one of the coin that a rule sells or buys. */
  readonly limitUsd?: number | undefined
  readonly stopUsd?: number | undefined
}

interface Trade {
  readonly from: ResolvedToken
  readonly to: ResolvedToken
  readonly amount: number
  readonly isSale: boolean
}

/** In base units of `to`. Refuses where a side has no price. */
export async function leastOutput(
  { from, to, amount, isSale }: Trade,
  { slippageBps = 0, limitUsd, stopUsd }: PriceTerms,
): Promise<bigint> {
  const [[marketUsd, toUsd], otherUsd] = await Promise.all([
    pricesNow([from, to]),
    stopUsd === undefined ? undefined : otherPriceNow(from),
  ])
  // In a fall markets are late, and a stop must not wait for the last of them.
  const fromUsd = marketUsd && otherUsd ? Math.min(marketUsd, otherUsd) : (marketUsd ?? otherUsd)
  // The next look may find one, so a rule stays armed.
  if (!fromUsd || !toUsd)
    throw new AutopilotRefusal(t('noPrice', { symbol: (fromUsd ? to : from).symbol }), { code: 'price' })
  const paidUsd = amount * fromUsd
  const loss = Math.max(LARGEST_LOSS_BPS, slippageBps) / 10_000
  const fair = (paidUsd * (1 - loss)) / toUsd
  const limit = limitUsd ? (isSale ? (amount * limitUsd) / toUsd : paidUsd / limitUsd) : 0
  return uiToBaseUnits(Math.max(fair, limit), to.decimals)
}

/** One market may name a wrong price, and a stop would sell coins that haven't fallen. Sales are paid in dollars. */
export function assertFallen(paidUsd: number, amount: number, { stopUsd }: PriceTerms): void {
  if (stopUsd !== undefined && isClearlyAbove(paidUsd, amount * stopUsd))
    throw new AutopilotRefusal(t('notFallen'), { code: 'price' })
}

export const badPrice = (out: number, least: number, symbol: string): AutopilotRefusal => {
  const figures = { out: formatAmount(out, 6), least: formatAmount(least, 6), symbol }
  return new AutopilotRefusal(t('badPrice', figures), { code: 'price' })
}

const placeOf = ({ address }: ResolvedToken) => priceAddressOf({ chainId: 'monad', token: address }) ?? ''

async function otherPriceNow(token: ResolvedToken): Promise<number | undefined> {
  const place = placeOf(token)
  return (await otherPricesNow().getPrices('monad', [place])).get(place.toLowerCase())
}

/** A new source each time: others remember for two minutes. */
async function pricesNow(tokens: readonly ResolvedToken[]): Promise<(number | undefined)[]> {
  const places = tokens.map(placeOf)
  const prices = await promptPrices().getPrices('monad', places.filter(Boolean))
  return tokens.map(
    (token, at) => prices.get((places[at] ?? '').toLowerCase()) ?? (isOneDollar(token) ? 1 : undefined),
  )
}
