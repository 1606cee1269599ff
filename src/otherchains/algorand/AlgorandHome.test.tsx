import 'fake-indexeddb/auto'

import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'

import type { AlgorandAccount } from '#chains/algorand/algorandAccount.ts'
import { algorandAddressOf } from '#chains/algorandType.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { AlgorandHome } from './AlgorandHome.tsx'

vi.stubGlobal('fetch', () => Promise.reject(new TypeError('offline')))

const ADDRESS = 'A'.repeat(58)
const account = { id: '0', algorandAddress: ADDRESS, algorandClassicAddress: ADDRESS } as WalletAccount

async function offersOf(state: Partial<AlgorandAccount>): Promise<(string | null)[]> {
  const client = new QueryClient()
  const own = { authAddr: null, amount: 5_000_000n, minBalance: 100_000n, holdings: [], ...state }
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
  return screen
    .getAllByRole<HTMLButtonElement>('button')
    .filter(({ disabled }) => !disabled)
    .map(({ textContent }) => textContent)
    .filter((verb) => /^(Add|Send|Swap)/.test(verb ?? ''))
}

test.each([
  [null, ['Add USDC', 'Send ALGO', 'Swap']],
  ['B'.repeat(58), []],
])('an address whose key is %s offers %j', async (authAddr, offers) => {
  expect(await offersOf({ authAddr })).toEqual(offers)
})

test.each([
  [200_000n, ['Send ALGO', 'Swap']],
  [201_000n, ['Add USDC', 'Send ALGO', 'Swap']],
])('with %s microALGO, of which 100000 must stay, it offers %j', async (amount, offers) => {
  expect(await offersOf({ amount })).toEqual(offers)
})
