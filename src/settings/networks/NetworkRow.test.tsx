import 'fake-indexeddb/auto'

import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test } from 'vitest'

import { useSettingsStore } from '#app/settings/settings.ts'
import { chainById, type ChainDescriptor } from '#core/chains/chains.ts'
import { deleteKvDatabase } from '#lib/kvStore.ts'

import { NetworkRow } from './NetworkRow.tsx'

const settings = () => useSettingsStore.getState()

beforeEach(() => settings().forget(deleteKvDatabase))
afterEach(cleanup)

test('a node of the person’s own is kept, also when the screen closes in the middle of it', async () => {
  const { unmount } = render(<NetworkRow chain={chainById('base') as ChainDescriptor} />)
  fireEvent.click(screen.getByRole('button', { name: /^Base/ }))
  const field = screen.getByLabelText('A node of your own (RPC)')
  fireEvent.change(field, { target: { value: ' https://one.example ' } })
  expect(settings().rpcOverrides).toEqual({})
  fireEvent.blur(field)
  await waitFor(() => expect(settings().rpcOverrides).toEqual({ base: 'https://one.example' }))
  fireEvent.change(field, { target: { value: 'https://two.example' } })
  unmount()
  await waitFor(() => expect(settings().rpcOverrides).toEqual({ base: 'https://two.example' }))
})
