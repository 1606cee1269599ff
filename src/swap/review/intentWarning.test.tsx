import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'

import type { IntentToken } from '#intents/core/intentTokens.ts'

import { intentWarning } from './intentWarning.tsx'

const token = (symbol: string, decimals: number, priceUsd: number | null) =>
  ({ symbol, decimals, priceUsd }) as IntentToken

test.each([
  ['an honest quote', 49_700_000n, { pay: 1, out: 2 }, ''],
  ['a thousandth of it, whatever the service calls that worth', 50_000n, { pay: 1, out: 2 }, '99.9%'],
  ['only the catalogue knows a price', 25_000_000n, { pay: 1, out: null }, '50.0%'],
  ['nobody knows one', 50_000n, { pay: null, out: 2 }, ''],
])('%s', (_, amountOut, prices, loss) => {
  const sides = { origin: token('USDC', 6, null), destination: token('NEAR', 6, 2), amountRaw: 100_000_000n }
  const said = renderToStaticMarkup(intentWarning(sides, { amountOut, minAmountOut: amountOut }, prices))
  expect(said === '').toBe(loss === '')
  expect(said).toContain(loss && `You would lose ${loss} of the value`)
})
