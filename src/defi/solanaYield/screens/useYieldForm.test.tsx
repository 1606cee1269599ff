import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { act, fireEvent, render, renderHook, screen } from '@testing-library/react'
import { expect, test } from 'vitest'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { MoveForm } from './MoveForm.tsx'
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

test('“Max” of a withdrawal takes out everything, also when interest has come since', () => {
  function Withdrawal({ available }: { available: bigint }) {
    const form = useYieldForm({ id: '0' } as WalletAccount)
    return (
      <MoveForm
        form={{ ...form, direction: 'out' }}
        venue="marginfi"
        asset={{ symbol: 'USDC', decimals: 6 }}
        available={available}
        directions={['Deposit', 'Withdraw']}
        button="Withdraw USDC"
        notes={(amount, everything) => `${everything ? 'all' : 'part'} ${amount}`}
        prepare={() => Promise.reject(new Error())}
      />
    )
  }
  const client = new QueryClient()
  const shown = (available: bigint) => (
    <QueryClientProvider client={client}>
      <Withdrawal available={available} />
    </QueryClientProvider>
  )
  const { rerender } = render(shown(5_000_000n))
  fireEvent.click(screen.getByRole('button', { name: 'Max' }))
  rerender(shown(5_000_003n))
  expect(screen.queryByText(/all 5000000/)).not.toBeNull()
  fireEvent.change(screen.getByRole('textbox'), { target: { value: '4' } })
  expect(screen.queryByText(/part 4000000/)).not.toBeNull()
})
