import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'

import { buyReview } from './buyReview.tsx'
import type { BuyPlan } from './planBuy.ts'

const NEAR = { id: 'near', symbol: 'NEAR', decimals: 24 }
const OWL = { id: 'owl.near', tokenId: 'owl.near', symbol: 'OWL', decimals: 18 }
const USDC = { id: 'usdc', symbol: 'USDC', decimals: 6, chainId: 'base', contract: '0x1', priceUsd: 1 }
const near = (whole: number) => BigInt(Math.round(whole * 100)) * 10n ** 22n
/** 20 USDC that bring this much NEAR, or 10 NEAR. Selling the token back fetches `back`. */
const plans = {
  direct: (_: number, back: number) => ({
    kind: 'direct',
    from: NEAR,
    to: OWL,
    amountRaw: near(10),
    exit: { back: near(back), scaled: false },
  }),
  intents: (brings: number, back: number) => ({
    kind: 'intents',
    target: OWL,
    source: { token: USDC },
    amountRaw: 20_000_000n,
    trade: { origin: USDC, destination: { ...NEAR, priceUsd: null }, amountRaw: 20_000_000n },
    intents: { amountOut: near(brings), minAmountOut: near(brings), amountInUsd: 20, amountOutUsd: 20 },
    buyNear: near(brings),
    reserveYocto: 0n,
    token: { route: { amountOut: 1n, minAmountOut: 1n } },
    exit: { back: near(back), scaled: false },
  }),
}

test.each([
  ['direct', 10, 9.8, []],
  ['direct', 10, 9.2, []],
  ['direct', 10, 4, ['36.8%']],
  ['intents', 9.9, 9.7, []],
  ['intents', 9.9, 4.95, ['29.3%']],
  // The service says itself that its 6 NEAR are worth $20.
  ['intents', 6, 5.9, ['40.0%']],
] as const)('%s, over %d NEAR, and %d of them back: warns of %j', (kind, brings, back, losses) => {
  const { children } = buyReview(plans[kind](brings, back) as unknown as BuyPlan, {
    taxPips: 0,
    isAgreed: true,
    onAgree: () => undefined,
    priceOf: (_, { symbol }) => (symbol === 'NEAR' ? 2 : 1),
    coinPriceOf: () => null,
  })
  const text = renderToStaticMarkup(
    <QueryClientProvider client={new QueryClient()}>{children}</QueryClientProvider>,
  )
  expect([...text.matchAll(/You would lose ([\d.]+%)/g)].map(([, loss]) => loss)).toEqual(losses)
})
