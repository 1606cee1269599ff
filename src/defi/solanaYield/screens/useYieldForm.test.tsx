import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { act, renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { useYieldForm } from './useYieldForm.ts'

test('a tick that was given for one venue isn’t one for another', () => {
  const client = new QueryClient()
  const { result } = renderHook(() => useYieldForm({ id: '0' } as WalletAccount), {
    wrapper: ({ children }) => <QueryClientProvider client={client}>{children}</QueryClientProvider>,
  })
  act(() => result.current.change({ isAgreed: true }))
  act(() => result.current.change({ direction: 'out', text: '' }))
  expect(result.current.isAgreed).toBe(true)
  act(() => result.current.change({ tab: 'kamino' }))
  expect(result.current.isAgreed).toBe(false)
})
