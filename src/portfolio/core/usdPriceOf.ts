import { chainById } from '#core/chains/chains.ts'
import { isPrice } from '#lib/amounts/dollars.ts'

import { curatedToken } from './bundledTokens.ts'
import type { Portfolio, PortfolioToken } from './portfolio.ts'
import { isPegged } from './stablecoins.ts'

/** Null is unknown, not zero. */
export function usdPriceOf(
  portfolio: Pick<Portfolio, 'rows' | 'settlementUsd'> | undefined,
  token: Pick<PortfolioToken, 'chainId' | 'address' | 'symbol'>,
  fallback?: number | null,
): number | null {
  const address = token.address.toLowerCase()
  const row = portfolio?.rows.find(
    (one) => one.chainId === token.chainId && one.token.address.toLowerCase() === address && one.ui > 0,
  )
  const prices = [
    row && row.usd !== null && row.usd / row.ui,
    // Whoever set up a network of the person's own may have called its coin ETH.
    address === 'native' &&
      chainById(token.chainId) &&
      portfolio?.settlementUsd[token.symbol.toUpperCase() as 'MON'],
    // By the symbol in our own list: any token can call itself a dollar.
    isPegged(curatedToken(token.chainId, token.address)?.symbol) && 1,
    fallback,
  ]
  return prices.find(isPrice) ?? null
}

/** Of the coin that a network's fees are paid in. */
export function coinPriceOf(chainId: string, portfolio: Parameters<typeof usdPriceOf>[0]): number | null {
  const { symbol = '' } = chainById(chainId)?.gasToken ?? {}
  return usdPriceOf(portfolio, { chainId, address: 'native', symbol })
}
