import { QueryClientProvider } from '@tanstack/react-query'
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'

import { build } from '#config/deployment/profile.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { AUSD } from '#send/pay/core/payTokens.ts'
import { CLAIM, escrowHolds } from '#send/pay/testing/claimLink.ts'
import { createWorld, type World } from '#world/world.ts'

import { ClaimPage } from './ClaimPage.tsx'

const FOREIGN_COIN = '0x5555cccccccccccccccccccccccccccccccc6666'

let world: World
beforeAll(async () => {
  world = await createWorld({ with: ['mail'] })
  vi.stubGlobal('fetch', world.fetch)
})
afterAll(() => world.close())

/** The escrow holds a link in this coin, which can be claimed. */
function show(token: Hex) {
  render(
    <QueryClientProvider client={escrowHolds({ token, expiresAt: Date.now() })}>
      <ClaimPage payload={CLAIM} onOpen={() => undefined} />
    </QueryClientProvider>,
  )
}

afterEach(() => {
  cleanup()
  Object.assign(build, { VITE_BACKEND_PATHS: undefined })
})

test.each<[string, string, Hex, boolean]>([
  ['a person', '0x71C7656EC7ab88b098defB751B7401B5f6d8976F', AUSD.address, true],
  ['the zero address', `0x${'0'.repeat(40)}`, AUSD.address, false],
  ['the claimed coin', FOREIGN_COIN, FOREIGN_COIN, false],
  // Here the escrow pays, and would get the WMON.
  [
    'the contract that wraps MON',
    '0x3bd359C1119dA7Da1D913D1C4D2B7c461115433A',
    `0x${'Ee'.repeat(20)}`,
    false,
  ],
])('claiming to %s', async (_, to, token, isFine) => {
  show(token)
  fireEvent.change(screen.getByPlaceholderText('0x…'), { target: { value: to } })
  const button = screen.getByRole('button', { name: 'Claim to this address' })
  await waitFor(() => expect(button.hasAttribute('disabled')).toBe(!isFine))
  expect(screen.queryByText(/What you send there is lost/) === null).toBe(isFine)
  // Who has no wallet may have an account at an exchange.
  expect(screen.queryAllByText(/^If an exchange gave it to you/)).toHaveLength(Number(isFine))
})

test.each([
  ['/monad-sponsor', /Claiming costs you nothing/, 1],
  ['/rpc', /Claiming takes a little MON/, 0],
])('on a host with %s alone', (paths, said, fields) => {
  Object.assign(build, { VITE_BACKEND_PATHS: paths })
  show(AUSD.address)
  screen.getByText(said)
  expect(screen.queryAllByPlaceholderText('0x…')).toHaveLength(fields)
})
