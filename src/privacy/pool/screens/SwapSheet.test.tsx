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

import { DepositSheet } from './DepositSheet.tsx'
import { SwapSheet } from './SwapSheet.tsx'
import { WithdrawSheet } from './WithdrawSheet.tsx'

const world = await createWorld({ with: ['dizedoru'] })
vi.stubGlobal('fetch', world.fetch)
afterAll(() => world.close())
afterEach(cleanup)

const [monad] = DIZEDORU_NETWORKS as [DizedoruNetwork]
const keyring = await fakeKeyring()
const [account] = (await keyring.state()).accounts as [WalletAccount]
const tokens = (await fetchDizedoruTokens(monad)) as [DizedoruToken, ...DizedoruToken[]]

async function review(amount: string, Sheet = SwapSheet, known = tokens, network = monad) {
  const balances = new Map([[tokens[0].address.toLowerCase(), parseEther('1000000000')]])
  const props = { network, owner: { account, keyring }, tokens: known, balances, registered: true }
  render(<Sheet {...props} onClose={() => undefined} />, {
    wrapper: ({ children }) => (
      <QueryClientProvider client={new QueryClient()}>{children}</QueryClientProvider>
    ),
  })
  fireEvent.change(screen.getByLabelText(`Amount in ${known[0].symbol}`), { target: { value: amount } })
  const to = screen.queryByPlaceholderText('0x…')
  if (to) fireEvent.change(to, { target: { value: `0x${'7'.repeat(40)}` } })
  fireEvent.click(screen.getByRole('button', { name: 'Review' }))
  await screen.findByText('Check and confirm')
}

const loss = /^You would lose [\d.]+% of the value$/

test.each([
  ['the service', tokens],
  ['only a market', tokens.map((token) => ({ ...token, usd: undefined })) as unknown as typeof tokens],
])(
  'a swap through a pool that is too small for it is warned of, and an ordinary one is not, where %s knows prices',
  async (_, known) => {
    await review('1', SwapSheet, known)
    expect(screen.queryByText(loss)).toBeNull()
    cleanup()
    await review('100000000', SwapSheet, known)
    expect(screen.getByText(loss)).toBeTruthy()
  },
)

test.each([
  ['a hundredth', 990n, false],
  ['nine tenths', 100n, true],
])('a withdrawal of which the service keeps %s', async (_, thousandths, isPoor) => {
  const quote = { recipientAmount: String((parseEther('1') * thousandths) / 1000n), protocolFee: '0' }
  vi.stubGlobal('fetch', async (url: string, init?: { body?: string }) =>
    init?.body?.includes('dizedoru_prepareWithdrawal')
      ? Response.json({ jsonrpc: '2.0', id: 1, result: { intentId: '1', quote, warnings: [] } })
      : world.fetch(url, init),
  )
  await review('1', WithdrawSheet)
  expect(screen.queryByText(loss) !== null).toBe(isPoor)
})

test.each([
  ['0.002', true],
  ['2', false],
])(
  'what the service holds for gas may be more than half of a deposit of %s ETH: %s',
  async (amount, isDear) => {
    const ethereum = DIZEDORU_NETWORKS.find(({ id }) => id === 'ethereum') ?? monad
    const known = (await fetchDizedoruTokens(ethereum)) as typeof tokens
    vi.stubGlobal('fetch', async (url: string, init?: RequestInit) =>
      url.endsWith('/v1/check')
        ? Response.json({ verdict: 'ok', quote: { gasEscrow: String(parseEther('0.002')) } })
        : world.fetch(url, init),
    )
    await review(amount, DepositSheet, known, ethereum)
    expect(screen.queryByText(/more than half/) !== null).toBe(isDear)
  },
)
