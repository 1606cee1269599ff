import { balanceKey } from '#core/chains/nativeToken.ts'

import { howKnown } from './howKnown.ts'
import type { Portfolio, PortfolioRow, PortfolioToken } from './portfolio.ts'

export type Holding = Pick<PortfolioRow, 'chainId' | 'token' | 'raw' | 'kept' | 'ui' | 'usd'>

/** A token without a row is not held, unless its network hasn't answered: then nobody knows. */
export function holdingIn(portfolio: Portfolio | undefined, token: PortfolioToken): Holding | undefined {
  const { chainId, address } = token
  const key = balanceKey(chainId, address)
  const row = portfolio?.rows.find((one) => balanceKey(one.chainId, one.token.address) === key)
  if (row) return row
  return howKnown(portfolio, [chainId]) === 'known'
    ? { chainId, token, raw: 0n, ui: 0, usd: null }
    : undefined
}
