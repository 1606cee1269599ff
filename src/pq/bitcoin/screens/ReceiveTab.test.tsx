import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'

import { keepStoreInMemory } from '#chains/testing/keepStoreInMemory.ts'
import type { PqbtcKeyView, PqbtcVaultView } from '#pq/bitcoin/chain/PqbtcVaultView.ts'
import { shownVaultAddresses } from '#pq/bitcoin/chain/shownVaultAddresses.ts'

import { ReceiveTab } from './ReceiveTab.tsx'
import type { Vault } from './useVault.ts'

const keys = [0, 1, 2, 3].map((index) => {
  const key = { network: 'mainnet', level: 'fast2', index, keyId: `k${index}`, state: 'fresh', coins: [] }
  return { ...key, address: `bc1qvault${index}`, hasHistory: false } as unknown as PqbtcKeyView
})
const view = { keys, next: { fast2: 0, slow2: 0 }, balance: 0, rescue: 0 } as unknown as PqbtcVaultView

test('each visit takes a new address, also while the last one waits for its payer', async () => {
  keepStoreInMemory()
  const list = shownVaultAddresses('mine', 'mainnet')
  const visit = async () => {
    const vault = {
      network: 'mainnet',
      held: new Set(),
      shown: new Set(await list.read()),
      noteShown: list.add,
      handle: { issue: async () => undefined },
      source: { addressTxs: async () => [] },
    } as unknown as Vault
    const { unmount } = render(
      <QueryClientProvider client={new QueryClient()}>
        <ReceiveTab vault={vault} view={view} />
      </QueryClientProvider>,
    )
    fireEvent.click(screen.getByRole('radio', { name: /Quick/ }))
    fireEvent.click(screen.getByRole('checkbox', { name: /one deposit only/ }))
    const { textContent } = await screen.findByText(/bc1qvault\d/)
    unmount()
    return textContent
  }
  const taken = [await visit(), await visit(), await visit(), await visit()]
  expect(taken).toEqual(keys.map(({ address }) => address))
  // Nobody has paid the first, so it is the one to take again.
  expect(await visit()).toBe(keys[0]?.address)
})
