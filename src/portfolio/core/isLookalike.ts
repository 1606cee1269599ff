import { STABLECOIN_SYMBOLS } from './groupPortfolio.ts'
import { isVerifiedToken } from './isVerifiedToken.ts'

const FAMOUS_COINS: ReadonlySet<string> = new Set(['MON', 'ETH', 'SOL', 'BTC'])

/** A token that wears a famous symbol at an address which the wallet doesn't know. */
export function isLookalike(token: { symbol: string; chainId: string; address: string }): boolean {
  if (token.address === 'native' || isVerifiedToken(token.chainId, token.address)) return false
  const claimed = token.symbol.normalize('NFKC').trim().toUpperCase()
  return STABLECOIN_SYMBOLS.has(claimed) || FAMOUS_COINS.has(claimed)
}
