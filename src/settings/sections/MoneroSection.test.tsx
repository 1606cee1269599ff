import 'fake-indexeddb/auto'

import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test } from 'vitest'

import { DEFAULT_SERVICE_URLS } from '#app/settings/defaultSettings.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { deleteKvDatabase } from '#lib/kvStore.ts'
import { SettingsPanel } from '#settings/SettingsPanel.tsx'

import { MoneroSection } from './MoneroSection.tsx'

const PHRASE = 'legal winner thank year wave sausage worth useful legal winner thank yellow'
const settings = () => useSettingsStore.getState()

beforeEach(() => settings().forget(deleteKvDatabase))
afterEach(cleanup)

test('an emptied address is ZELVAR’s own again, also when the screen closes in the middle of it', async () => {
  await settings().update({ moneroNode: 'https://mine.example' })
  const { unmount } = render(<MoneroSection />)
  fireEvent.change(screen.getByLabelText('Node'), { target: { value: ' ' } })
  unmount()
  await waitFor(() => expect(settings().moneroNode).toBe(DEFAULT_SERVICE_URLS.moneroNode))
})

test('a recovery phrase that is pasted over an address leaves the address as it was', async () => {
  const moneroNode = 'https://mine.example'
  await settings().update({ moneroNode })
  const { unmount } = render(<MoneroSection />)
  fireEvent.change(screen.getByLabelText('Node'), { target: { value: PHRASE } })
  expect(await screen.findByText(/^That looks like a recovery phrase/)).toBeDefined()
  unmount()
  await settings().update({})
  expect(settings().moneroNode).toBe(moneroNode)
})

test('the Monero keys can be reached in a wallet that has no Monero panel', () => {
  render(<SettingsPanel embedded onClose={() => undefined} />)
  expect(screen.getByRole('heading', { name: 'Monero' })).toBeDefined()
})
