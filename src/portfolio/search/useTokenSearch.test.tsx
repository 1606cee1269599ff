import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { renderHook, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'

import { useTokenSearch } from './useTokenSearch.ts'

const asked = vi.hoisted(() => new Map<string, () => void>())
vi.mock('./searchAllTokens.ts', () => ({
  searchAllTokens: (symbol: string) => new Promise((answer) => asked.set(symbol, () => answer([{ symbol }]))),
}))

test('only a text that has come to rest is searched, and a late answer never stands for a newer one', async () => {
  const client = new QueryClient()
  const { result, rerender } = renderHook((text: string) => useTokenSearch(text, 'me', []), {
    initialProps: 'g',
    wrapper: ({ children }) => <QueryClientProvider client={client}>{children}</QueryClientProvider>,
  })
  const search = async (...typed: string[]) => {
    for (const text of typed) rerender(text)
    await waitFor(() => expect([...asked.keys()]).toContain(typed.at(-1)), { timeout: 10_000 })
  }
  expect(result.current).toBeUndefined()
  await search('gl', 'glo')
  await search('glow')
  asked.get('glow')?.()
  asked.get('glo')?.()
  await waitFor(() => expect(result.current?.results).toEqual([{ symbol: 'glow' }]))
  rerender('moth')
  expect(result.current).toEqual({ results: undefined })
  expect([...asked.keys()]).toEqual(['glo', 'glow'])
})
