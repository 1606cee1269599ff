// A pair with one of these goes through NEAR Intents.

import { hostHas } from '#config/deployment/backend.ts'
import { NEAR_DECIMALS } from '#core/chains/near/nearCosts.ts'
import { QUANTUS_DECIMALS } from '#core/chains/quantus/quantusUnits.ts'
import { isStrk } from '#core/chains/starknet/starknetTokens.ts'
import type { ExternalHolding } from '#portfolio/core/externalHolding.ts'
import { isNativeCoin } from '#portfolio/core/holdingKey.ts'
import type { Holding } from '#portfolio/core/holdingIn.ts'
import type { PortfolioToken } from '#portfolio/core/portfolio.ts'

export interface IntentsCoin {
  readonly token: PortfolioToken
  readonly name: string
  /** A search finds it by the beginning of one of these. */
  readonly terms: readonly string[]
}

const coin = (chainId: string, symbol: string, decimals: number, name: string, terms: string[]) => ({
  token: { chainId, address: 'native', symbol, decimals },
  name,
  terms,
})

export const NEAR = coin('near', 'NEAR', NEAR_DECIMALS, 'NEAR Protocol', ['near protocol'])
export const QTC = coin('quantus', 'QTC', QUANTUS_DECIMALS, 'Quantus · post-quantum', [
  'qtc',
  'quantus',
  'quantum',
  'post-quantum',
  'pq',
])
export const STRK = coin('starknet', 'STRK', 18, 'Starknet', ['strk', 'starknet'])

const INTENTS_COINS: readonly IntentsCoin[] = [NEAR, QTC, STRK]

/** What the form offers: none of them where the host has no way to NEAR Intents. */
export const offeredIntentsCoins = () => (hostHas('/intents/v0') ? INTENTS_COINS : [])

export const intentsCoinOn = (chainId: string) => INTENTS_COINS.find(({ token }) => token.chainId === chainId)

export function intentsCoinHits(search: string): IntentsCoin[] {
  const text = search.trim().toLowerCase()
  return text.length < 2
    ? []
    : offeredIntentsCoins().filter(({ terms }) => terms.some((term) => term.startsWith(text)))
}

export function isIntentsPair(from: PortfolioToken, to: PortfolioToken): boolean {
  const chains = [from.chainId, to.chainId]
  const onStarknet = chains.filter((id) => id === 'starknet').length
  return chains.includes('near') || chains.includes('quantus') || onStarknet === 1
}

/** Nothing while the balance is unknown, or only remembered from an earlier read. */
export function intentsHolding(
  { token }: IntentsCoin,
  holdings: readonly ExternalHolding[] | undefined,
): Holding | undefined {
  const found = holdings?.find((one) =>
    token.chainId === 'starknet'
      ? one.starknetToken && isStrk(one.starknetToken.address)
      : isNativeCoin(one, token.symbol),
  )
  if (found?.raw === undefined || found.amount === null || found.stale) return undefined
  return { chainId: token.chainId, token, raw: found.raw, ui: found.amount, usd: found.usd }
}

export function intentsPrice(
  { chainId, address }: PortfolioToken,
  holdings: readonly ExternalHolding[] | undefined,
): number | null {
  const coin = address === 'native' ? intentsCoinOn(chainId) : undefined
  const held = coin && intentsHolding(coin, holdings)
  return held?.usd && held.ui ? held.usd / held.ui : null
}
