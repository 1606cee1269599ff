import { QueryClient, QueryClientProvider, useQuery } from '@tanstack/react-query'
import { act, renderHook, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { unsent } from '#lib/outcome.ts'

import { useStakeRun } from './useStakeRun.ts'

test('an instant unstake that was refused is tried again with the pool’s new fee', async () => {
  let fee = 30
  const queries = new QueryClient()
  const { result } = renderHook(
    () => ({
      runner: useStakeRun({ nearAddress: 'me.near' } as WalletAccount),
      fee: useQuery({ queryKey: ['near-metapool', 'me.near'], queryFn: () => fee, staleTime: 60_000 }).data,
    }),
    { wrapper: ({ children }) => <QueryClientProvider client={queries}>{children}</QueryClientProvider> },
  )
  await waitFor(() => expect(result.current.fee).toBe(30))
  fee = 300
  act(() => result.current.runner.run('unstake', async () => unsent(new Error('too little')), ''))
  await waitFor(() => expect(result.current.fee).toBe(300))
})
