import 'fake-indexeddb/auto'

import { fireEvent, screen, waitFor } from '@testing-library/react'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'

import { monadChain } from '#chains/mail/monadChain.ts'
import { addPayment, payerOn } from '#chains/payments.ts'
import { INSCRIPTION_ADDRESS } from '#config/deployment/social.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { funding } from '#social/personas/movePersonaMoney.ts'
import type { Section } from '#social/screens/useSection.ts'
import { renderInSection } from '#social/testing/renderInSection.tsx'
import { type World, createWorld } from '#world/world.ts'

import { PersonaScreen } from './PersonaScreen.tsx'

const PERSONA: Hex = '0xfB6916095ca1df60bB79Ce92cE3Ea74c37c5d359'
const WALLET = '0xdbF03B407c01E7cD3CBea99509d93f8DDDC8C6FB'

let world: World
beforeAll(async () => {
  world = await createWorld({ with: [] })
  vi.stubGlobal('fetch', world.fetch)
})
afterAll(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  world.close()
})

const section = {
  account: { id: 'hd:w1:0', evmAddress: WALLET, cosmosAddresses: {} } as WalletAccount,
  writer: { accountId: 'hd:w1:0', persona: 0, address: PERSONA } as Section['writer'],
}

test('a persona is offered money and a name only where it can write, and no silence is taken for "none"', async () => {
  const { unmount } = renderInSection(<PersonaScreen />, section)
  await screen.findByText('No name yet')
  await screen.findByText('0 MON for posting')
  expect(screen.queryByRole('button', { name: '10 MON' })).toBeNull()
  screen.getByText('USDC or other tokens sent to this address could never leave it.')
  expect(screen.queryByRole('button', { name: 'Choose a name' })).toBeNull()
  unmount()

  // Something stands there now, but it answers nothing.
  const engine = await world.evm('monad')
  await engine.ask('anvil_setCode', [INSCRIPTION_ADDRESS, '0x00'])
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 10 * 60_000 })
  renderInSection(<PersonaScreen />, section)
  await screen.findByRole('button', { name: '10 MON' })
  await screen.findByText(/name and rank can’t be read/)
  expect(screen.queryByText('No name yet')).toBeNull()
})

test('money that a reloaded page has already added takes a tick', async () => {
  await world.fund('monad', WALLET, '20')
  renderInSection(<PersonaScreen />, section)
  const ten = await screen.findByRole('button', { name: '10 MON' })
  const earlier = {
    ...payerOn(monadChain(), section.account),
    ...funding(PERSONA, 10n ** 19n),
  }
  await addPayment({ ...earlier, id: 'a', hash: `0x${'ab'.repeat(32)}`, at: Date.now() })
  fireEvent.click(ten)
  const another = await screen.findByRole('checkbox', { name: /10 MON/ })
  const add = () => screen.getByRole<HTMLButtonElement>('button', { name: 'Add 10 MON' })
  expect(add().disabled).toBe(true)
  fireEvent.click(another)
  await waitFor(() => expect(add().disabled).toBe(false))
  fireEvent.click(screen.getByRole('button', { name: 'Close' }))
  fireEvent.click(screen.getByRole('button', { name: '1 MON' }))
  await screen.findByRole('button', { name: 'Add 1 MON' })
  expect(screen.queryByRole('checkbox')).toBeNull()
})
