import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'

import { tokensForChain } from '#portfolio/core/bundledTokens.ts'
import type { PortfolioToken } from '#portfolio/core/portfolio.ts'
import { quoteOf, trade } from '#swap/testing/trades.ts'

import { pqSwapReview } from './pqSwapReview.tsx'

const tokenOf = (symbol: string) =>
  tokensForChain('solana').find((one) => one.symbol === symbol) as PortfolioToken

test.each([
  ['as much as it costs', 500_000_000n, false],
  ['a tenth', 50_000_000n, true],
])('100 USDC of a vault for %s of a coin that isn’t held', (_, raw, isPoor) => {
  const swap = {
    request: trade('100 USDC solana', 'JitoSOL'),
    quote: quoteOf('jupiter', raw, { outDecimals: 9 }),
    pay: tokenOf('USDC'),
    out: tokenOf('JitoSOL'),
    outPrice: 200,
    quotedAtMs: 0,
  }
  const { children } = pqSwapReview(swap, undefined, { understood: true, notes: undefined, facts: {} })
  expect(renderToStaticMarkup(children).includes('You would lose')).toBe(isPoor)
})
