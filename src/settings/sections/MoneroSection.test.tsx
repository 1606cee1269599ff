import 'fake-indexeddb/auto'

import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test } from 'vitest'

import { DEFAULT_SERVICE_URLS } from '#app/settings/networks.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { deleteKvDatabase } from '#lib/kvStore.ts'
import { SettingsPanel } from '#settings/SettingsPanel.tsx'

import { MoneroSection } from './MoneroSection.tsx'

const settings = () => useSettingsStore.getState()

beforeEach(() => settings().forget(deleteKvDatabase))
afterEach(cleanup)

test.each([
  ['12.7', 12],
  ['-3', 0],
  ['soon', 0],
  [' 3100000 ', 3_100_000],
])('the height %j is kept as %i when the person leaves the field', async (typed, height) => {
  await settings().update({ moneroRestoreHeight: 5 })
  render(<MoneroSection />)
  const field = screen.getByLabelText('Look from block')
  fireEvent.change(field, { target: { value: typed } })
  expect(settings().moneroRestoreHeight).toBe(5)
  fireEvent.blur(field)
  await waitFor(() => expect(settings().moneroRestoreHeight).toBe(height))
  await waitFor(() => expect(field).toHaveProperty('value', height === 0 ? '' : String(height)))
})

test('an emptied address is ZELVAR’s own again, also when the screen closes in the middle of it', async () => {
  await settings().update({ moneroNode: 'https://mine.example' })
  const { unmount } = render(<MoneroSection />)
  fireEvent.change(screen.getByLabelText('Node'), { target: { value: ' ' } })
  unmount()
  await waitFor(() => expect(settings().moneroNode).toBe(DEFAULT_SERVICE_URLS.moneroNode))
})

test('the Monero keys can be reached in a wallet that has no Monero panel', () => {
  render(<SettingsPanel embedded onClose={() => undefined} />)
  expect(screen.getByRole('heading', { name: 'Monero' })).toBeDefined()
})
