/*
 * Checks what FundSheet says before the review for accounts with different balances, in a
 * simulated world with a Monad chain. Each case asks to send 1 MON and looks for the text that its
 * account should lead to.
 */
import 'fake-indexeddb/auto'

import { screen } from '@testing-library/react'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { renderInSection } from '#social/testing/renderInSection.tsx'
import { type World, createWorld } from '#world/world.ts'

import { FundSheet } from './FundSheet.tsx'

const PERSONA = '0xfB6916095ca1df60bB79Ce92cE3Ea74c37c5d359'
const PLAIN = '0xdbF03B407c01E7cD3CBea99509d93f8DDDC8C6FB'
const SPONSORED = '0x8617E340B3D01FA5F11F306F4090FD50E238070D'
const EMPTY = '0xD1220A0cf47c7B9Be7A2E6BA89F429762e7b9aDb'

let world: World
beforeAll(async () => {
  world = await createWorld({ with: ['social'] })
  vi.stubGlobal('fetch', world.fetch)
  await world.fund('monad', PLAIN, '5')
  await world.fund('monad', SPONSORED, '5')
  const engine = await world.evm('monad')
  // Code of 0xef0100 and a 20-byte address marks an account that delegates to a contract under
  // EIP-7702. The address itself is made up.
  await engine.ask('anvil_setCode', [SPONSORED, `0xef0100${'12'.repeat(20)}`])
})
afterAll(() => {
  vi.unstubAllGlobals()
  world.close()
})

// The first two hold 5 MON each, so only the delegation sets them apart: 5 is below the 10 that
// such an account must keep.
test.each([
  ['has it', PLAIN, 'Check and add'],
  ['has to keep what it has', SPONSORED, /makes such an account keep 10 MON/],
  ['has nothing', EMPTY, /^The fee needs 1.* MON more/],
])('before the review, an account that %s', async (_, evmAddress, expected) => {
  const account = { id: 'hd:w1:0', evmAddress, cosmosAddresses: {} } as unknown as WalletAccount
  renderInSection(<FundSheet address={PERSONA} amount="1" name="Persona 1" onClose={() => undefined} />, {
    account,
  })
  expect(await screen.findByText(expected, undefined, { timeout: 10_000 })).toBeTruthy()
})
