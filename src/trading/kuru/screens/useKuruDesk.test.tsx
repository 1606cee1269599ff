import 'fake-indexeddb/auto'

import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { act, renderHook, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Failure } from '#lib/outcome.ts'

import { useKuruDesk } from './useKuruDesk.ts'

test('an order that no node took holds back neither canceling nor withdrawing', async () => {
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
    checkStatus: async () => undefined,
  }
  act(() => result.current.run(async () => lost, String))
  await waitFor(() => expect(result.current.action.problem).toContain('may still go through'))
  expect(result.current.blocked).toBe(false)

  const cancel = vi.fn<() => Promise<string>>(async () => 'Canceled.')
  act(() => result.current.run(cancel, String))
  await waitFor(() => expect(result.current.action.said).toBe('Canceled.'))
})
