import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { act, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import { useSettingsStore } from '#app/settings/settings.ts'
import { phraseWallet } from '#chains/testing/phraseWallet.ts'
import { intentTokensQuery } from '#intents/fetchIntentTokens.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'

import { useIntentsPanel } from './useIntentsPanel.ts'

afterEach(() => void vi.unstubAllGlobals())

type Held = readonly [symbol: string, ui: number, usd: number]

const portfolioOf = (held: readonly Held[], more: Partial<Portfolio> = {}) =>
  ({
    rows: held.map(([symbol, ui, usd]) => ({
      chainId: symbol === 'MON' ? 'monad' : 'ethereum',
      chainName: symbol,
      token: { symbol, address: 'native', decimals: 18 },
      raw: BigInt(ui) * 10n ** 18n,
      ui,
      usd,
    })),
    chainErrors: [],
    ...more,
  }) as unknown as Portfolio

async function open(first: Portfolio) {
  const { world, account } = await phraseWallet({ with: ['intents'] })
  vi.stubGlobal('fetch', world.fetch)
  const queries = new QueryClient()
  const { moneroLws } = useSettingsStore.getState()
  queries.setQueryData(['external-balances', account.id, account.bitcoinAddress, moneroLws], [])
  const { result, rerender } = renderHook(
    (portfolio: Portfolio) => useIntentsPanel(account, portfolio, undefined),
    {
      initialProps: first,
      wrapper: ({ children }) => <QueryClientProvider client={queries}>{children}</QueryClientProvider>,
    },
  )
  await waitFor(() => expect(queries.getQueryData(intentTokensQuery.queryKey)).toBeDefined())
  await waitFor(() => expect(result.current.form.source).toBeDefined())
  const symbol = () => result.current.form.source?.token.symbol
  return { result, rerender, symbol }
}

test('“Max” is what there is, also when an earlier payment is read late, until somebody types or it is gone', async () => {
  const { result, rerender, symbol } = await open(portfolioOf([['MON', 50, 50]]))
  act(() => result.current.change({ amount: 'max' }))
  expect(Number(result.current.form.amount)).toBeGreaterThan(39)
  const after = portfolioOf([
    ['MON', 30, 30],
    ['ETH', 1, 20],
  ])
  rerender(after)
  expect(Number(result.current.form.amount)).toBeLessThan(30)
  expect(result.current.form).toMatchObject({ isOver: false, leavesNoFee: false })
  rerender(portfolioOf([['ETH', 1, 20]]))
  expect([symbol(), result.current.form.amount]).toEqual(['ETH', ''])
  rerender(after)
  act(() => result.current.change({ amount: '7' }))
  rerender(portfolioOf([['MON', 5, 5]]))
  expect(result.current.form).toMatchObject({ amount: '7', isOver: true })
})

test('the coin to send follows the balances as they come in, and no price afterwards', async () => {
  const { rerender, symbol } = await open(portfolioOf([['MON', 50, 50]], { pendingChains: ['ethereum'] }))
  rerender(
    portfolioOf([
      ['MON', 50, 50],
      ['ETH', 1, 51],
    ]),
  )
  expect(symbol()).toBe('ETH')
  rerender(
    portfolioOf([
      ['MON', 50, 52],
      ['ETH', 1, 51],
    ]),
  )
  expect(symbol()).toBe('ETH')
})
