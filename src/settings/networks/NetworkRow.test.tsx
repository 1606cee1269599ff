/*
 * Tests how a person's own node is kept or refused, in the field of a network's row and in the
 * check at opening. The real settings store runs on an in-memory database, and a stubbed `fetch`
 * plays the nodes. Since saving waits for a node's answer, the tests wait for the store to change.
 */
import 'fake-indexeddb/auto'

import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import { useSettingsStore } from '#app/settings/settings.ts'
import { currentToasts } from '#app/ui/toast.ts'
import { chainById, type ChainDescriptor } from '#core/chains/chains.ts'
import { deleteKvDatabase } from '#lib/kvStore.ts'

import { checkOwnNodes } from './checkOwnNodes.ts'
import { NetworkRow } from './NetworkRow.tsx'

/**
 * Read anew at each call, because a state object kept from before wouldn't show later changes.
 */
const settings = () => useSettingsStore.getState()

// Stored settings would otherwise carry over from one test to the next.
beforeEach(() => settings().forget(deleteKvDatabase))
afterEach(cleanup)

/** Nodes by host: the chain id that each reports, or the status that it answers with. */
const NODES: Readonly<Record<string, string | number>> = {
  'one.example': '0x2105',
  'two.example': 503,
  'ethereum.example': '0x1',
}
beforeEach(() =>
  vi.stubGlobal('fetch', async (url: string) => {
    // A string is the chain number in hex, so '0x2105' is 8453, the number of Base. A host that
    // isn't listed gets 404.
    const result = NODES[new URL(url).host]
    return typeof result === 'string'
      ? Response.json({ jsonrpc: '2.0', id: 1, result })
      : new Response('', { status: result ?? 404 })
  }),
)
afterEach(() => void vi.unstubAllGlobals())

test('a node of the person’s own is kept, also when the screen closes in the middle of it', async () => {
  const { unmount } = render(<NetworkRow chain={chainById('base') as ChainDescriptor} />)
  fireEvent.click(screen.getByRole('button', { name: /^Base/ }))
  const field = screen.getByLabelText('A node of your own (RPC)')
  fireEvent.change(field, { target: { value: ' https://one.example ' } })
  // Typing alone saves nothing; leaving the field does. The spaces around the address are gone
  // once it is stored.
  expect(settings().rpcOverrides).toEqual({})
  fireEvent.blur(field)
  await waitFor(() => expect(settings().rpcOverrides).toEqual({ base: 'https://one.example' }))
  fireEvent.change(field, { target: { value: 'https://two.example' } })
  // There is no blur before this, so closing itself has to save. The node answers 503, which shows
  // that a silent node is kept.
  unmount()
  await waitFor(() => expect(settings().rpcOverrides).toEqual({ base: 'https://two.example' }))
})

/**
 * The 1 is what '0x1' reports.
 */
const REFUSAL = 'The node for Base serves network 1, so it isn’t used.'

test('a node that serves another network isn’t taken, and says so', async () => {
  render(<NetworkRow chain={chainById('base') as ChainDescriptor} />)
  fireEvent.click(screen.getByRole('button', { name: /^Base/ }))
  const field = screen.getByLabelText('A node of your own (RPC)')
  fireEvent.change(field, { target: { value: 'https://ethereum.example' } })
  // Enter saves just as leaving the field does.
  fireEvent.keyDown(field, { key: 'Enter' })
  expect(await screen.findByText(REFUSAL)).toBeTruthy()
  expect(settings().rpcOverrides).toEqual({})
})

test('a stored node of another network is dropped when the wallet opens; a silent one and Solana’s stay', async () => {
  // The first node matches its network and the second gives no number, so both stay. The one for
  // Solana reports 8453 and stays all the same.
  const right = { ethereum: 'https://ethereum.example', monad: 'https://two.example' }
  const solana = { solana: 'https://one.example' }
  await settings().update({ rpcOverrides: { ...right, ...solana, base: 'https://ethereum.example' } })
  const stop = checkOwnNodes()
  await waitFor(() => expect(settings().rpcOverrides).toEqual({ ...right, ...solana }))
  // One message, for the one node that was dropped.
  expect(currentToasts().map(({ text }) => text)).toEqual([REFUSAL])
  stop()
})
