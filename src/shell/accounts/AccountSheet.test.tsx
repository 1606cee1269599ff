import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { act, fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'

import { useWalletStore } from '#app/session/useWalletStore.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { AccountSheet } from './AccountSheet.tsx'

const account = {
  id: 'w1:0',
  walletId: 'w1',
  walletName: 'Wallet 1',
  kind: 'hd',
  name: 'Account 1',
} as WalletAccount

test('an account that is not added says why, until the next try', async () => {
  const addAccount = vi
    .fn<() => Promise<void>>()
    .mockRejectedValueOnce(new DOMException('', 'QuotaExceededError'))
    .mockResolvedValueOnce()
  useWalletStore.setState({ accounts: [account], account, addAccount })
  render(
    <QueryClientProvider client={new QueryClient()}>
      <AccountSheet hasPasskey={false} onClose={vi.fn<() => void>()} />
    </QueryClientProvider>,
  )
  const add = async () => act(async () => fireEvent.click(screen.getByText('Add an account')))
  await add()
  expect(screen.getByRole('alert').textContent).toMatch(/no room left/)
  await add()
  expect(screen.queryByRole('alert')).toBeNull()
})
