import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { act, renderHook } from '@testing-library/react'
import { expect, onTestFinished, test, vi } from 'vitest'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { portfolioQueryKey } from '#portfolio/usePortfolio.ts'

import { useNewMoney } from './useNewMoney.ts'

test('the history is looked at again when money came, and not for what grows by itself or is still read', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const account = { evmAddress: '0x1', solanaAddress: 's' } as WalletAccount
  const client = new QueryClient()
  const look = vi.fn<() => void>()
  const looksAfter = (held: Record<string, bigint>, pendingChains: string[] = []) => {
    const rows = Object.entries(held).map(([symbol, raw]) => ({
      chainId: 'monad',
      token: { symbol, address: symbol === 'MON' ? 'native' : symbol },
      raw,
      usd: 1,
    }))
    look.mockClear()
    act(() => {
      client.setQueryData(portfolioQueryKey(account), { rows, pendingChains } as unknown as Portfolio)
      vi.advanceTimersByTime(1)
    })
    act(() => void vi.advanceTimersByTime(1))
    return look.mock.calls.length
  }
  looksAfter({ MON: 5n, USDC: 5n })
  renderHook(() => useNewMoney(account, look), {
    wrapper: ({ children }) => <QueryClientProvider client={client}>{children}</QueryClientProvider>,
  })
  expect(looksAfter({ MON: 4n, USDC: 5n, aUSDC: 9n })).toBe(0)
  expect(looksAfter({ MON: 9n, USDC: 9n }, ['base'])).toBe(0)
  expect(looksAfter({ MON: 4n, USDC: 6n })).toBe(1)
  // Explorers are slower than nodes.
  act(() => void vi.advanceTimersByTime(60_000))
  expect(look).toHaveBeenCalledTimes(3)
})
