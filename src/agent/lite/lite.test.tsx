/*
 * Tests the light page at its two seams: the envelopes in session storage and the chat in the DOM.
 * The envelope tests pass the storage and the time as arguments, so an age is plain arithmetic.
 * The chat tests append the nodes of liteChat to the body, type and submit as a person would, and
 * let a scripted backend answer.
 */
import { fireEvent, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import { DEFAULT_AGENT_PERMISSIONS } from '#agent/prompt/permissions.ts'
import { heldRow } from '#agent/testing/heldRow.ts'
import { scriptedBackend } from '#agent/testing/scriptedBackend.ts'
import { agentKeys } from '#config/storageKeys/agent.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import {
  readAgentLiteContext,
  takeAgentLiteProposal,
  writeAgentLiteContext,
  writeAgentLiteProposal,
} from './handOff.ts'
import { liteChat } from './liteChat.ts'

const MINUTE = 60_000
const permissions = DEFAULT_AGENT_PERMISSIONS
const context = {
  account: null,
  homeBase: 'MON',
  portfolio: { rows: [heldRow('MON', 5, 1)] },
  permissions,
  facts: [],
}
const meta = { provider: 'local', model: 'm', permissions } as const
const swap = { tool: 'swap', from: 'MON', to: 'USDC' }

// The nodes are appended by hand and not by a render call, so they must be removed by hand.
// Leftover storage would reach the next test.
afterEach(() => {
  sessionStorage.clear()
  document.body.replaceChildren()
})

// Written at time 0, so the time of reading is the age. A negative age is a clock set back: half a
// minute lies within the slack, two minutes don't.
test.each([
  [30 * MINUTE, true],
  [31 * MINUTE, false],
  [-MINUTE / 2, true],
  [-2 * MINUTE, false],
])('a context that is %d ms old is read, with its big integers: %s', (age, valid) => {
  writeAgentLiteContext(context, sessionStorage, 0)
  expect(readAgentLiteContext(sessionStorage, age)?.portfolio).toEqual(valid ? context.portfolio : undefined)
})

// In order: an extra field is dropped at the very end of the proposal's life, a proposal is too
// old, a tool is refused, and a tool that only reads is refused.
test.each([
  [{ ...swap, slippage: '99' }, 10 * MINUTE, swap],
  [swap, 11 * MINUTE, undefined],
  [{ tool: 'export_phrase' }, 0, undefined],
  [{ tool: 'portfolio' }, 0, undefined],
])('the proposal %o, %d ms old, is taken once as %o', (action, age, taken) => {
  writeAgentLiteProposal(action, meta, sessionStorage, 0)
  expect(takeAgentLiteProposal(sessionStorage, age)?.action).toEqual(taken)
  // Holds for the refused proposals too: taking one empties the storage whatever the outcome.
  expect(sessionStorage).toHaveLength(0)
})

// The wording of the fact is all that differs between the two runs, and it alone decides the
// button.
test.each([
  ["Autopilot is off: every proposal waits for the user's tap.", 'Continue in wallet →'],
  ['Autopilot is ON: …', '⚡ Run in wallet, no review →'],
])('with "%s" the page hands a proposal over by "%s"', async (fact, name) => {
  const toWallet = vi.fn<() => void>()
  const backend = scriptedBackend(`<img src=x> ${JSON.stringify(swap)}`)
  document.body.append(...liteChat({ ...context, facts: [fact] }, backend, toWallet))
  const field = await screen.findByPlaceholderText('Ask the agent…')
  fireEvent.change(field, { target: { value: 'swap it' } })
  fireEvent.submit(field)
  fireEvent.click(await screen.findByRole('button', { name }))
  // Throws if the tag had become a real image, because then there would be no such text to find.
  screen.getByText('<img src=x>')
  expect(toWallet).toHaveBeenCalledOnce()
  // Called without arguments, so this goes through the tab's own storage and the real clock, as
  // the wallet does.
  expect(takeAgentLiteProposal()).toMatchObject({ action: swap, meta: { prompt: 'swap it' } })
})

test('the page marks an address that only the model knows, and not the person’s own', async () => {
  // Only the first address is in the account; the second occurs nowhere but in the answer.
  const [own, thief] = [`0x${'1a'.repeat(20)}`, `0x${'66'.repeat(20)}`]
  const account = { evmAddress: own } as WalletAccount
  const backend = scriptedBackend(`Yours is ${own}, and mine is ${thief}.`)
  document.body.append(...liteChat({ ...context, account }, backend, vi.fn<() => never>()))
  const field = await screen.findByPlaceholderText('Ask the agent…')
  fireEvent.change(field, { target: { value: 'my address?' } })
  fireEvent.submit(field)
  await screen.findByText(/^Only the model says whose 0x6666…6666 is/)
  // One note and not two, so the own address got none.
  expect(screen.getAllByText(/^Only the model says/)).toHaveLength(1)
})

test('after a start that the system ended, the model loads only when asked again', async () => {
  // The marker that a load leaves behind when the page dies in the middle of it.
  sessionStorage.setItem(agentKeys.liteLoading, '1')
  const ensureReady = vi.fn<() => Promise<void>>(() => Promise.reject(new Error('out of memory')))
  document.body.append(...liteChat(context, { ...scriptedBackend(), ensureReady }, vi.fn<() => never>()))
  expect(ensureReady).not.toHaveBeenCalled()
  fireEvent.click(screen.getByRole('button', { name: 'Try again' }))
  await screen.findByText(/^iOS would not give DUSKEL enough memory/)
  // A load that fails in the ordinary way clears its marker, so the next start isn't taken for a
  // killed one.
  expect(sessionStorage).toHaveLength(0)
})
