import { act, cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import { useSettingsStore } from '#app/settings/settings.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { homeCardsOf } from './LazyRows.tsx'
import type { CardRow } from './RoomWiring.ts'

const loaded: string[] = []
const card = (label: string, row: Partial<CardRow> = {}): CardRow => ({
  label,
  places: ['positions'],
  load: async () => {
    loaded.push(label)
    return ({ account }) => `${label} of ${account.name}.`
  },
  ...row,
})
const HomeCards = homeCardsOf([
  card('Stakes'),
  card('Vault', { when: (settings) => settings.pqAccountEnabled }),
  card('Search', { places: ['search'] }),
  card('Pools', { load: () => Promise.reject(new Error('broken')) }),
])

afterEach(cleanup)

test('a card is loaded only for its place and its setting, and one that fails to load fails alone', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => undefined)
  const account = { id: 'a', name: 'Mira' } as WalletAccount
  render(<HomeCards place="positions" account={account} portfolio={undefined} />)
  await screen.findByRole('heading', { name: /Pools/ })
  await screen.findByText(/Stakes of Mira/)
  expect(loaded).toEqual(['Stakes'])

  act(() => useSettingsStore.setState({ pqAccountEnabled: true }))
  await screen.findByText(/Vault of Mira/)
  expect(loaded).toEqual(['Stakes', 'Vault'])
})
