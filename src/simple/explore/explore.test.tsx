import { act, renderHook } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import type { DiscoverRow } from '#portfolio/pools/core/discoverRow.ts'
import { STOCK_TOKENS } from '#portfolio/stocks/core/stockTokens.ts'

import { light, listingAgeText, visibleRows } from './marketRules.ts'
import { useExploreT } from './texts.ts'
import { useStockSearch } from './useStockSearch.ts'

const COIN = { chainId: 'monad', tokenAddress: '0x01', symbol: 'ONE' } as DiscoverRow

afterEach(() => vi.unstubAllGlobals())

test.each([
  [60_000, 3, 'wait'],
  [50_000, 31, 'good'],
  [60_000, Infinity, 'wait'],
  [4_999, 400, 'bad'],
])('a market of $%d that is %d days old is "%s"', (liquidityUsd, ageDays, tone) => {
  expect(light({ ...COIN, liquidityUsd, ageHours: ageDays * 24 }).tone).toBe(tone)
})

test('a deep, old market earns a copy of USDC no green', () => {
  expect(light({ ...COIN, symbol: 'USD\u0421', liquidityUsd: 9e6, ageHours: 9_000 })).toEqual({
    tone: 'bad',
    word: 'ex.light.copy',
  })
})

test.each([
  [0.2, '1 h old'],
  [47, '2 d old'],
  [1_440, '2 mo old'],
  [Infinity, 'age unknown'],
])('%d hours read "%s"', (hours, text) => {
  expect(listingAgeText(hours, renderHook(useExploreT).result.current)).toBe(text)
})

test('a deep, old market in which everybody buys and nobody sells is risky', () => {
  const market = { ...COIN, liquidityUsd: 9e6, ageHours: 9_000, buys24h: 400 }
  expect(light({ ...market, sells24h: 0 }).tone).toBe('bad')
  expect(light({ ...market, sells24h: 3 }).tone).toBe('good')
})

test('of several listings of one share the first stays, and its company’s name finds it', () => {
  const rows = STOCK_TOKENS.map(
    ({ chainId, address, symbol }) => ({ chainId, tokenAddress: address, symbol, pair: '' }) as DiscoverRow,
  )
  expect(visibleRows(rows, 'stocks', ' nvidia')).toMatchObject([{ chainId: 'solana', symbol: 'NVDAx' }])
})

test('a dollar, a network’s coin and a share are no memes', () => {
  const rows = [
    ['EPjFWdd5AufqSSqeM2qN1xzybapC8G4wEGGkZwyTDt1v', 'USDC'],
    ['So11111111111111111111111111111111111111112', 'SOL'],
    [STOCK_TOKENS.find(({ chainId }) => chainId === 'solana')?.address, 'NVDAx'],
    ['DezXAZ8z7PnrnRJjz3wXBoRgixCa6xjnB7YaB1pPB263', 'DOG'],
  ].map(([tokenAddress, symbol]) => ({ chainId: 'solana', tokenAddress, symbol, pair: '' }) as DiscoverRow)
  expect(visibleRows(rows, 'memes', '').map(({ symbol }) => symbol)).toEqual(['DOG'])
  expect(visibleRows(rows, 'trending', '')).toHaveLength(4)
})

test('the late prices of an older search don’t replace a newer one', async () => {
  const waiting: (() => void)[] = []
  vi.stubGlobal(
    'fetch',
    () => new Promise((resolve) => waiting.push(() => resolve(Response.json({ pairs: [] })))),
  )
  const { result, rerender } = renderHook(useStockSearch, { initialProps: 'tesla' })
  const asked = (count: number) =>
    act(() => vi.waitUntil(() => waiting.length === count, { timeout: 60_000 }))
  await asked(1)
  rerender('netflix')
  expect(result.current.hits?.[0]?.token.name).toBe('Tesla')
  await asked(2)
  for (const answer of waiting.toReversed())
    await act(async () => {
      answer()
      await new Promise((resolve) => setTimeout(resolve))
    })
  await vi.waitUntil(() => !result.current.searching)
  expect(result.current.hits?.[0]?.token.name).toBe('Netflix')
  rerender('')
  expect(result.current).toEqual({ searching: false })
})
