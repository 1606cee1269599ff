// What a trade without a tap must bring, by the market's prices. The service that trades has no say in it.

import { uiToBaseUnits } from '#lib/amounts/displayNumber.ts'
import { formatAmount } from '#lib/format/amount.ts'
import { priceAddressOf } from '#orders/rules/priceAddressOf.ts'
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
  { slippageBps = 0, limitUsd }: PriceTerms,
): Promise<bigint> {
  const [fromUsd, toUsd] = await pricesNow([from, to])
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
  if (stopUsd !== undefined && paidUsd > amount * stopUsd * (1 + LARGEST_LOSS_BPS / 10_000))
    throw new AutopilotRefusal(t('notFallen'), { code: 'price' })
}

export const badPrice = (out: number, least: number, symbol: string): AutopilotRefusal => {
  const figures = { out: formatAmount(out, 6), least: formatAmount(least, 6), symbol }
  return new AutopilotRefusal(t('badPrice', figures), { code: 'price' })
}

/** A new source each time: others remember for two minutes. */
async function pricesNow(tokens: readonly ResolvedToken[]): Promise<(number | undefined)[]> {
  const known = tokens.map((token) => priceAddressOf({ chainId: 'monad', token: token.address }))
  const prices = await promptPrices().getPrices(
    'monad',
    known.flatMap((address) => address ?? []),
  )
  return tokens.map(
    (token, at) => prices.get(known[at]?.toLowerCase() ?? '') ?? (isOneDollar(token) ? 1 : undefined),
  )
}
