/*
 * Renders the pool's home for an account that has not been set up, against the simulated service,
 * and checks the text and the number of buttons on two networks.
 */
import 'fake-indexeddb/auto'

import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { cleanup, render, screen } from '@testing-library/react'
import { afterAll, afterEach, expect, test, vi } from 'vitest'

import { DIZEDORU_NETWORKS, type DizedoruNetwork } from '#config/deployment/dizedoru.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { createWorld } from '#world/world.ts'

import { PoolHome } from './PoolHome.tsx'

const world = await createWorld({ with: ['dizedoru'] })
vi.stubGlobal('fetch', world.fetch)
afterAll(() => world.close())
afterEach(cleanup)

// With tokens on offer there is just the set-up button, as the actions need access first. Without
// tokens a notice replaces everything, so no button remains.
test.each([
  ['monad', 'Set up on Monad', 1],
  ['hood', 'The pool takes nothing on Robinhood Chain yet.', 0],
])('on %s stands "%s"', async (id, text, buttons) => {
  const network = DIZEDORU_NETWORKS.find((one) => one.id === id) as DizedoruNetwork
  const account = { id: 'a', evmAddress: `0x${'7'.repeat(40)}` } as WalletAccount
  render(<PoolHome network={network} account={account} />, {
    wrapper: ({ children }) => (
      <QueryClientProvider client={new QueryClient()}>{children}</QueryClientProvider>
    ),
  })
  // The tokens load asynchronously, so counting buttons before this text appears would count the
  // loading state.
  await screen.findByText(text)
  expect(screen.queryAllByRole('button')).toHaveLength(buttons)
})
