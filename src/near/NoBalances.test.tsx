import 'fake-indexeddb/auto'

import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'

import { useSettingsStore } from '#app/settings/settings.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { NoBalances } from './NoBalances.tsx'

test('a balance that couldn’t be read can be asked for again', async () => {
  vi.stubGlobal('fetch', () => new Promise(() => {}))
  const queries = new QueryClient()
  const { moneroLws } = useSettingsStore.getState()
  const near = { symbol: 'NEAR', name: 'NEAR Protocol', amount: null, usd: null, change24h: null }
  queries.setQueryData(['external-balances', 'a', undefined, moneroLws], [near])
  render(
    <QueryClientProvider client={queries}>
      <NoBalances
        account={{ id: 'a', nearAddress: 'mira.near' } as WalletAccount}
        empty="Nothing to pay with"
      />
    </QueryClientProvider>,
  )
  screen.getByText(/^Your NEAR balance can’t be read right now/)
  fireEvent.click(screen.getByRole('button', { name: 'Try again' }))
  expect(await screen.findByText('Reading your balances…')).toBeTruthy()
})
