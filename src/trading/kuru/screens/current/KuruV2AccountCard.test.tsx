import 'fake-indexeddb/auto'

import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'

import { KURU2_USDC } from '#portfolio/kuru/core/kuru2Markets.ts'
import type { KuruDesk } from '#trading/kuru/screens/useKuruDesk.ts'

import { KuruV2AccountCard } from './KuruV2AccountCard.tsx'

vi.mock('#trading/kuru/current/withdraw2.ts', () => ({ withdrawCapacity: () => Promise.reject(new Error()) }))
vi.mock('viem/actions', async (original) => ({
  ...(await original<object>()),
  readContract: async (
    _: unknown,
    { functionName, args = [] }: { functionName: string; args?: unknown[] },
  ) => {
    if (functionName === 'rootAccountIdOf') return 7
    if (functionName === 'getSpotReservedBalance') return 0n
    if (args[1] === KURU2_USDC) return 25_000_000n
    throw new Error('no answer')
  },
}))

test('balances that can’t be read are named, and hide no other nor its "Withdraw"', async () => {
  const desk = { owner: `0x${'12'.repeat(20)}`, blocked: false } as KuruDesk
  render(
    <QueryClientProvider client={new QueryClient()}>
      <KuruV2AccountCard desk={desk} />
    </QueryClientProvider>,
  )
  await screen.findByText('25 USDC free')
  screen.getByRole('button', { name: 'Withdraw' })
  expect(screen.getByText(/doesn’t say how much you have there of MON, WETH/)).toBeTruthy()
})
