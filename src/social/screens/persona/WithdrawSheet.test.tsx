import 'fake-indexeddb/auto'

import { fireEvent, screen } from '@testing-library/react'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'

import { useAddressBookStore } from '#app/contacts/useAddressBookStore.ts'
import { INSCRIPTION_ADDRESS } from '#config/deployment/social.ts'
import { renderInSection } from '#social/testing/renderInSection.tsx'
import { type World, createWorld } from '#world/world.ts'

import { WithdrawSheet } from './WithdrawSheet.tsx'

const PERSONA = '0xfB6916095ca1df60bB79Ce92cE3Ea74c37c5d359'
const SMART = '0x8617E340B3D01FA5F11F306F4090FD50E238070D'
const WMON = '0x3bd359C1119dA7Da1D913D1C4D2B7c461115433A'
const PLAIN = '0xdbF03B407c01E7cD3CBea99509d93f8DDDC8C6FB'

let world: World
beforeAll(async () => {
  world = await createWorld({ with: ['social'] })
  vi.stubGlobal('fetch', world.fetch)
  await world.fund('monad', PERSONA, '12')
  const engine = await world.evm('monad')
  await engine.ask('anvil_setCode', [SMART, `0xef0100${'12'.repeat(20)}`])
})
afterAll(() => {
  vi.unstubAllGlobals()
  world.close()
})

test.each([
  ['a contract', INSCRIPTION_ADDRESS, /smart contract/],
  ['an address with a wrong letter', PLAIN.replace('dbF0', 'dbf0'), /A letter in this address is wrong/],
  ['itself', PERSONA, /address that pays/],
  ['a coin’s contract', WMON, /address of a coin/],
  ['a plain account', PLAIN, 'Withdraw everything'],
  ['an account that borrows a contract’s code', SMART, 'Withdraw everything'],
])('all that a persona has, to %s', async (_, to, expected) => {
  renderInSection(<WithdrawSheet address={PERSONA} onClose={() => undefined} />)
  fireEvent.change(screen.getByRole('textbox'), { target: { value: to } })
  const next = screen.getByRole<HTMLButtonElement>('button', { name: 'Continue' })
  if (!next.disabled) fireEvent.click(next)
  expect(await screen.findByText(expected, undefined, { timeout: 10_000 })).toBeTruthy()
})

test('a contact may be an exchange that takes no money on Monad', async () => {
  const exchange = { id: 'a', label: 'Exchange', address: PLAIN, kind: 'evm' } as const
  useAddressBookStore.setState({ contacts: [exchange] as never })
  renderInSection(<WithdrawSheet address={PERSONA} onClose={() => undefined} />)
  fireEvent.change(screen.getByRole('textbox'), { target: { value: PLAIN } })
  fireEvent.click(screen.getByRole('button', { name: 'Continue' }))
  expect(await screen.findByText(/takes deposits on Monad/, undefined, { timeout: 10_000 })).toBeTruthy()
  expect(screen.queryByText('Exchange')).not.toBeNull()
})
