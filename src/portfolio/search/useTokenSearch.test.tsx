import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { renderHook, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'

import type { PortfolioRow } from '#portfolio/core/portfolio.ts'

import { useTokenSearch } from './useTokenSearch.ts'

const PATIENT = { timeout: 60_000 }
const HELD = ['QUIZ', 'QUILL'].map(
  (symbol) =>
    ({
      token: { chainId: 'monad', address: `0x${symbol}`, symbol, decimals: 18 },
      ui: 1,
      usd: null,
    }) as PortfolioRow,
)

test('only a text that has come to rest is searched, and a late answer never stands for a newer one', async () => {
  const asked = new Set<string>()
  const late: (() => void)[] = []
  vi.stubGlobal('fetch', async (url: string) => {
    const text = /\b(qui?z?)\b/.exec(url)?.[1] ?? ''
    asked.add(text)
    if (text === 'qui') await new Promise<void>((answer) => late.push(answer))
    return Response.json({})
  })
  const client = new QueryClient()
  const { result, rerender } = renderHook((text: string) => useTokenSearch(text, 'me', HELD), {
    initialProps: 'q',
    wrapper: ({ children }) => <QueryClientProvider client={client}>{children}</QueryClientProvider>,
  })
  const symbols = () => result.current?.results?.map(({ symbol }) => symbol)
  expect(result.current).toBeUndefined()

  rerender('qu')
  rerender('qui')
  await waitFor(() => expect(asked).toContain('qui'), PATIENT)
  rerender('quiz')
  await waitFor(() => expect(symbols()).toEqual(['QUIZ']), PATIENT)
  for (const answer of late) answer()
  await waitFor(() => expect(client.isFetching()).toBe(0), PATIENT)
  expect(symbols()).toEqual(['QUIZ'])
  expect(asked).not.toContain('qu')

  rerender('moth')
  expect(result.current).toEqual({ results: undefined })
})
