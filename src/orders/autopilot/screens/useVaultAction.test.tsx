/*
 * Checks how an action with an uncertain outcome affects the buttons that follow it. Funding ends
 * as 'unsure', which must block another funding but not a revoke, so the owner can still stop the
 * agent.
 */
import 'fake-indexeddb/auto'

import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { act, renderHook, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Ended } from '#orders/autopilot/vault/whenLanded.ts'

import { useVaultAction } from './useVaultAction.ts'

test('money that may still reach the vault holds back only the next, and the agent can be stopped', async () => {
  const client = new QueryClient()
  const { result } = renderHook(() => useVaultAction({ id: '0' } as WalletAccount), {
    wrapper: ({ children }) => <QueryClientProvider client={client}>{children}</QueryClientProvider>,
  })
  const lost: Ended<string> = {
    is: 'unsure',
    hash: '0x01',
    pending: false,
    error: new Error('no node answers'),
    checkStatus: async () => undefined,
  }
  const revoke = vi.fn<() => Promise<string>>(async () => '0x02')
  // Built anew on each call, because the disabled flags and handlers belong to the hook's latest
  // render.
  const buttons = () => [
    result.current.button('fund', async () => lost, String),
    result.current.button('revoke', revoke, String),
  ]
  act(() => buttons()[0]?.onClick())
  await waitFor(() => expect(result.current.ending?.is).toBe('unsure'))
  // Fund is held back and revoke is free, in the order of the list above.
  expect(buttons().map(({ disabled }) => disabled)).toEqual([true, false])
  act(() => buttons()[1]?.onClick())
  // The revoke's outcome replaces the unsure one.
  await waitFor(() => expect(result.current.ending?.is).toBe('done'))
  expect(revoke).toHaveBeenCalledOnce()
})
