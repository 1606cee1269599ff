import 'fake-indexeddb/auto'

import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'

import { algorandAddressOf } from '#chains/algorandType.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { AlgorandHome } from './AlgorandHome.tsx'

vi.stubGlobal('fetch', () => Promise.reject(new TypeError('offline')))

const ADDRESS = 'A'.repeat(58)
const account = { id: '0', algorandAddress: ADDRESS, algorandClassicAddress: ADDRESS } as WalletAccount

test.each([
  [null, ['Add USDC', 'Send ALGO', 'Swap']],
  ['B'.repeat(58), []],
])('an address whose key is %s offers %j', async (authAddr, offers) => {
  const client = new QueryClient()
  const own = { authAddr, amount: 5_000_000n, minBalance: 100_000n, holdings: [] }
  client.setQueryData(['algo-holdings', algorandAddressOf(account, 'pera')], {
    account: own,
    assets: [],
    unread: [],
  })
  render(
    <QueryClientProvider client={client}>
      <AlgorandHome
        account={account}
        accountType="pera"
        onTask={() => {}}
        onToken={() => {}}
        onClose={() => {}}
      />
    </QueryClientProvider>,
  )
  await screen.findByText('Algorand', { selector: 'h1, h2' })
  const verbs = screen.getAllByRole('button').map(({ textContent }) => textContent)
  expect(verbs.filter((verb) => /^(Add|Send|Swap)/.test(verb ?? ''))).toEqual(offers)
})
