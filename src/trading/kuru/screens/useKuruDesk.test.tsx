/*
 * Checks that an order whose fate stays unknown, with or without a landed deposit, leaves the desk
 * free to run a cancel right after it. The work functions answer directly, so the hook's own
 * wording and state are under test.
 */
import 'fake-indexeddb/auto'

import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { act, renderHook, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Failure } from '#lib/outcome.ts'
import type { KuruTrader } from '#trading/kuru/kuruJob.ts'

import { useKuruDesk } from './useKuruDesk.ts'

test.each([
  ['an order', undefined],
  ['an order whose deposit had landed', '0x02'],
])('%s that no node confirms holds back neither canceling nor withdrawing', async (_, landed) => {
  const client = new QueryClient()
  const account = { id: '0', evmAddress: `0x${'12'.repeat(20)}` } as WalletAccount
  const { result } = renderHook(() => useKuruDesk(account, 1000), {
    wrapper: ({ children }) => <QueryClientProvider client={client}>{children}</QueryClientProvider>,
  })
  const lost: Failure<string> = {
    is: 'unsure',
    hash: '0x01',
    pending: false,
    error: new Error('no node answers'),
    // Undefined means that a lookup still can't tell, and `worded` hands it on without wording it.
    checkStatus: async () => undefined,
  }
  // With a landed hash, the order reports its deposit first and then ends unsure like the other
  // case.
  const order = async ({ onProgress }: KuruTrader) => {
    if (landed) onProgress?.({ landed, hash: landed })
    return lost
  }
  act(() => result.current.run(order, String))
  await waitFor(() => expect(result.current.action.ending?.is).toBe('unsure'))
  // `blocked` follows the running action only; an order that may still land is told through
  // `earlier`.
  expect(result.current.blocked).toBe(false)

  const cancel = vi.fn<() => Promise<string>>(async () => 'Canceled.')
  act(() => result.current.run(cancel, String))
  await waitFor(() => expect(result.current.action.said).toBe('Canceled.'))
})
