import 'fake-indexeddb/auto'

import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { parseEther } from 'viem'
import { afterAll, afterEach, expect, test, vi } from 'vitest'

import { DIZEDORU_NETWORKS, type DizedoruNetwork } from '#config/deployment/dizedoru.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import { type DizedoruToken, fetchDizedoruTokens } from '#privacy/pool/service/poolReads.ts'
import { createWorld } from '#world/world.ts'

import { SwapSheet } from './SwapSheet.tsx'

const world = await createWorld({ with: ['dizedoru'] })
vi.stubGlobal('fetch', world.fetch)
afterAll(() => world.close())
afterEach(cleanup)

const [monad] = DIZEDORU_NETWORKS as [DizedoruNetwork]
const keyring = await fakeKeyring()
const [account] = (await keyring.state()).accounts as [WalletAccount]
const tokens = (await fetchDizedoruTokens(monad)) as [DizedoruToken, ...DizedoruToken[]]

async function review(amount: string) {
  const balances = new Map([[tokens[0].address.toLowerCase(), parseEther('1000000000')]])
  const props = { network: monad, owner: { account, keyring }, tokens, balances, registered: true }
  render(<SwapSheet {...props} onClose={() => undefined} />, {
    wrapper: ({ children }) => (
      <QueryClientProvider client={new QueryClient()}>{children}</QueryClientProvider>
    ),
  })
  fireEvent.change(screen.getByLabelText('Amount in MON'), { target: { value: amount } })
  fireEvent.click(screen.getByRole('button', { name: 'Review' }))
  await screen.findByText('You get at least')
}

test('a swap through a pool that is too small for it is warned of, and an ordinary one is not', async () => {
  const loss = /^You would lose [\d.]+% of the value$/
  await review('1')
  expect(screen.queryByText(loss)).toBeNull()
  cleanup()
  await review('100000000')
  expect(screen.getByText(loss)).toBeTruthy()
})
