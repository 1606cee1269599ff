/*
 * Renders the Algorand home and its activity list from data put straight into the query cache, and
 * checks which actions are offered and which words are shown. Every fetch fails, so what appears
 * comes from the seeded entries.
 */
import 'fake-indexeddb/auto'

import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'

import type { AlgorandAccount } from '#chains/algorand/algorandAccount.ts'
import { algorandAddressOf } from '#chains/algorandType.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { AlgorandActivity } from './AlgorandActivity.tsx'
import { AlgorandHome } from './AlgorandHome.tsx'

vi.stubGlobal('fetch', () => Promise.reject(new TypeError('offline')))

const ADDRESS = 'A'.repeat(58)
/**
 * Both address types share one address, so the seeded data is found whichever type the screen asks
 * for.
 */
const account = { id: '0', algorandAddress: ADDRESS, algorandClassicAddress: ADDRESS } as WalletAccount

/**
 * Renders the home for one account state and returns the labels of the enabled Add, Send and Swap
 * buttons in page order. By default the account has 5 ALGO, of which 0.1 is locked, and no assets.
 */
async function offersOf(state: Partial<AlgorandAccount>): Promise<(string | null)[]> {
  const client = new QueryClient()
  const own = { authAddr: null, amount: 5_000_000n, minBalance: 100_000n, holdings: [], ...state }
  // The key has to equal the one the screen's holdings query uses; otherwise it would try the
  // failing fetch.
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

// A rekeyed address signs with another key, so this wallet can no longer move anything out of it.
test.each([
  [null, ['Add USDC', 'Send ALGO', 'Swap']],
  ['B'.repeat(58), []],
])('an address whose key is %s offers %j', async (authAddr, offers) => {
  expect(await offersOf({ authAddr })).toEqual(offers)
})

// Opting in locks another 100000 microALGO and costs a fee of 1000. With 200000, of which 100000
// must stay, the fee is lacking; 201000 is just enough. Sending needs no further lock, so it is
// offered in both cases.
test.each([
  [200_000n, ['Send ALGO', 'Swap']],
  [201_000n, ['Add USDC', 'Send ALGO', 'Swap']],
])('with %s microALGO, of which 100000 must stay, it offers %j', async (amount, offers) => {
  expect(await offersOf({ amount })).toEqual(offers)
})

test('where nothing can be sent, it says so under the button', async () => {
  // The whole amount is locked, so nothing is spendable and Send is disabled, while Swap stays
  // enabled.
  expect(await offersOf({ amount: 100_000n })).toEqual(['Swap'])
  expect(screen.getByText('Receive some ALGO first, then you can send it.')).toBeTruthy()
})

test('what happened is told in words, and only a transfer has an amount', async () => {
  const client = new QueryClient()
  // Both coins have 6 decimals, so 2500000 units read as 2.5 USDC and 1000000 as 1 ALGO.
  const rows = [
    { id: 'a', direction: 'in', type: 'axfer', assetId: 31566704n, amount: 2_500_000n },
    { id: 'b', direction: 'out', type: 'pay', assetId: 0n, amount: 1_000_000n },
    { id: 'c', direction: 'out', type: 'appl', assetId: 0n, amount: 0n },
  ]
  client.setQueryData(
    ['algo-activity', ADDRESS],
    rows.map((row) => ({ ...row, time: 1_700_000_000_000 })),
  )
  render(
    <QueryClientProvider client={client}>
      <AlgorandActivity address={ADDRESS} held={[]} />
    </QueryClientProvider>,
  )
  await screen.findByText('Received')
  const texts = [...document.querySelectorAll('.z-row')].map(({ textContent }) => textContent)
  expect(texts).toEqual([
    expect.stringMatching(/^Received.*2\.5 USDC/),
    expect.stringMatching(/^Sent.*1 ALGO/),
    expect.stringMatching(/^Contract call(?!.*ALGO)/),
  ])
  // The chain's own type names must not leak into the rows.
  expect(texts.join()).not.toMatch(/axfer|appl|pay/)
})
