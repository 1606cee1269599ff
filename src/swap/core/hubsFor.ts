import { tokensForChain } from '#portfolio/core/bundledTokens.ts'
import { isPegged } from '#portfolio/core/stablecoins.ts'

export interface HubToken {
  readonly address: string
  readonly symbol: string
  readonly decimals: number
}

/** The tokens through which `token` most likely finds a bridge: the first stablecoin, wrapped coins, other stablecoins. */
export function hubsFor(chainId: string, token: string): HubToken[] {
  const tokens = tokensForChain(chainId).filter(({ address }) => address !== 'native')
  const stablecoins = tokens.filter(({ symbol }) => isPegged(symbol))
  const wrapped = tokens.filter(({ symbol }) => /^W[A-Z]/.test(symbol))
  return [...new Set([...stablecoins.slice(0, 1), ...wrapped, ...stablecoins])]
    .filter(({ address }) => address.toLowerCase() !== token.toLowerCase())
    .map(({ address, symbol, decimals }) => ({ address, symbol, decimals }))
}
