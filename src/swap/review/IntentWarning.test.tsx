import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { render } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import type { IntentToken } from '#intents/core/intentTokens.ts'

import { IntentWarning } from './IntentWarning.tsx'

afterEach(() => void vi.unstubAllGlobals())

const token = (chainId: string, symbol: string, priceUsd: number | null, contract: string | null = null) =>
  ({ id: symbol, chainId, symbol, decimals: 6, priceUsd, contract }) as IntentToken
const NEAR = token('near', 'NEAR', 2)
const DOLLAR = { address: '0x833589fCD6eDb6E08f4c7C32D4f71b54bdA02913' }
const MEME = token('base', 'MEME', 2, `0x${'3'.repeat(40)}`)

test.each([
  ['an honest quote', 49_700_000n, { pay: 1, out: 2 }, ''],
  ['a thousandth of it, whatever the service calls that worth', 50_000n, { pay: 1, out: 2 }, '99.9%'],
  ['only the catalogue knows a price', 25_000_000n, { pay: 1, out: null }, '50.0%'],
  ['nobody knows one', 50_000n, { pay: null, out: 2 }, ''],
  ['none is held, and a market agrees', 49_700_000n, { pay: 1, out: null }, '', 2],
  [
    'none is held, and the catalogue calls a tenth ten times as dear',
    49_700_000n,
    { pay: 1, out: null },
    '90',
    0.2,
  ],
  ['a price that has risen since home heard of it', 45_300_000n, { pay: 1, out: 2 }, '', 2.2],
  ['the same of a token', 49_700_000n, { pay: 1, out: null }, '90', 0.2, MEME],
])('%s', async (_, amountOut, prices, loss, market?: number, destination = NEAR) => {
  const fetch = vi.fn<(url: string) => Promise<Response>>(async (url) => {
    if (market === undefined) throw new TypeError('It is silent.')
    const price = { priceUsd: String(market), priceNative: String(market) }
    const pair = { chainId: 'base', baseToken: { address: MEME.contract }, quoteToken: DOLLAR, ...price }
    return Response.json(url.includes('dexscreener') ? [pair] : { near: { usd: market } })
  })
  vi.stubGlobal('fetch', fetch)
  const client = new QueryClient()
  const sides = { origin: token('base', 'USDC', null), destination, amountRaw: 100_000_000n }
  const { container } = render(
    <QueryClientProvider client={client}>
      <IntentWarning sides={sides} quote={{ amountOut, minAmountOut: amountOut }} prices={prices} />
    </QueryClientProvider>,
  )
  await vi.waitFor(() => {
    expect(client.isFetching()).toBe(0)
    expect(container.textContent === '').toBe(loss === '')
    expect(container.textContent).toContain(loss && `You would lose ${loss}`)
  })
})
