import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { act, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { useBridgeIn } from './useBridgeIn.ts'

afterEach(() => void vi.unstubAllGlobals())

test('after a refused order the offers have the service’s new minimum', async () => {
  let minAmount = 0.1
  vi.stubGlobal('fetch', async (url: string) => {
    if (!url.includes('exolix')) throw new TypeError('Failed to fetch')
    if (url.includes('/rate')) return Response.json({ toAmount: 100, rate: 200, minAmount })
    minAmount = 0.4
    return Response.json({ message: 'Amount is below the minimum' }, { status: 422 })
  })
  const queries = new QueryClient()
  const account = { id: 'a', evmAddress: '0x1', moneroAddress: '4', cosmosAddresses: {} } as WalletAccount
  const { result } = renderHook(() => useBridgeIn(account, { from: 'XMR', amount: '0.5' }), {
    wrapper: ({ children }) => <QueryClientProvider client={queries}>{children}</QueryClientProvider>,
  })
  await waitFor(() => expect(result.current.chosen?.min).toBe(0.1))
  await act(() => result.current.create())
  expect(result.current.problem).toBeDefined()
  await waitFor(() => expect(result.current.chosen?.min).toBe(0.4))
})

test.each([
  [6000, 'ok'],
  [600, 'alert'],
])('half an XMR for %i MON is judged before home knows a price, too: %s', async (toAmount, tone) => {
  vi.stubGlobal('fetch', async (url: string) => {
    if (url.includes('/rate')) return Response.json({ toAmount, rate: 1, minAmount: 0.1 })
    if (url.includes('/markets')) return Response.json([{ id: 'monad', current_price: 0.03 }])
    if (url.includes('/simple/price')) return Response.json({ monero: { usd: 360 } })
    throw new TypeError('Failed to fetch')
  })
  const queries = new QueryClient()
  const account = { id: 'a', evmAddress: '0x1', moneroAddress: '4', cosmosAddresses: {} } as WalletAccount
  const { result } = renderHook(() => useBridgeIn(account, { from: 'XMR', amount: '0.5' }), {
    wrapper: ({ children }) => <QueryClientProvider client={queries}>{children}</QueryClientProvider>,
  })
  await waitFor(() => expect(result.current.gap).toMatchObject({ tone, valueGapPct: expect.any(Number) }))
})
