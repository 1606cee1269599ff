import 'fake-indexeddb/auto'

import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import { activeChain } from '#chains/activeChain.ts'
import { recordSent } from '#chains/evm/sentLedger.ts'
import { newPendingRecord } from '#chains/evm/sentTransaction.ts'
import { addPayment, endPayout, forgetPaymentsOf, knownPayments, type Payment } from '#chains/payments.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { PendingStrip } from './PendingStrip.tsx'

afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
})

const FROM = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'
const ACCOUNT = { id: 'strip', evmAddress: FROM } as WalletAccount

const send = (network: string, hash: string, more: Partial<Payment> = {}) =>
  addPayment({
    id: `${network}:${hash}`,
    at: Date.now(),
    network,
    accountId: ACCOUNT.id,
    payer: FROM,
    to: FROM,
    coin: { address: 'native', symbol: network.toUpperCase() },
    amount: 1,
    hash,
    ...more,
  })

test('a payment on a network that was taken away isn’t looked for without end', async () => {
  vi.stubGlobal('fetch', () => new Promise(() => undefined))
  await send('monad', '0x01')
  await send('custom-7', '0x02')
  render(
    <QueryClientProvider client={new QueryClient()}>
      <PendingStrip account={ACCOUNT} portfolio={undefined} />
    </QueryClientProvider>,
  )
  await screen.findByText('1 MONAD')
  expect(screen.queryByText('1 CUSTOM-7')).toBeNull()
  await forgetPaymentsOf('strip')
})

test('a payment of which nobody can tell the end can be cleared away after an hour', async () => {
  vi.stubGlobal('fetch', () => Promise.reject(new Error('offline')))
  const operation = { isOperation: true }
  await send('monad', '0x06', { ...operation, at: Date.now() - 7_200_000, amount: 6 })
  await send('monad', '0x07', { ...operation, amount: 7 })
  render(
    <QueryClientProvider client={new QueryClient()}>
      <PendingStrip account={ACCOUNT} portfolio={undefined} />
    </QueryClientProvider>,
  )
  expect(await screen.findAllByText('Not known yet')).toHaveLength(2)
  fireEvent.click(screen.getByRole('button', { name: 'Clear' }))
  await waitFor(() => expect(screen.queryByText('6 MONAD')).toBeNull())
  expect(screen.getByText('7 MONAD')).toBeDefined()
  await forgetPaymentsOf('strip')
})

test.each<[string, Partial<Payment>]>([
  ['a bridge has yet to pay out', { use: 'swap', gets: { network: 'base', symbol: 'ETH' } }],
  [
    'a service has yet to pay out',
    { use: 'swap', gets: { network: 'monad', symbol: 'MON', via: 'NEAR Intents' } },
  ],
  ['a link holds', { use: 'link' }],
])('what %s isn’t called arrived', async (_, more) => {
  await send('monad', '0x08', { end: { is: 'done', at: Date.now() }, ...more })
  render(
    <QueryClientProvider client={new QueryClient()}>
      <PendingStrip account={ACCOUNT} portfolio={undefined} />
    </QueryClientProvider>,
  )
  expect(await screen.findByText('Left your wallet')).toBeDefined()
  await forgetPaymentsOf('strip')
})

test('once the service has said what became of a swap’s deposit, home says so', async () => {
  const swap = { use: 'swap', gets: { network: 'bitcoin', symbol: 'BTC' } } as const
  await send('monad', '0x09', { end: { is: 'done', at: Date.now() }, ...swap })
  render(
    <QueryClientProvider client={new QueryClient()}>
      <PendingStrip account={ACCOUNT} portfolio={undefined} />
    </QueryClientProvider>,
  )
  await screen.findByText('Left your wallet')
  await endPayout('0x09', 'arrived')
  expect(await screen.findByText('Arrived')).toBeDefined()
  await endPayout('0x09', 'returned')
  expect(await screen.findByText('Came back to you')).toBeDefined()
  await forgetPaymentsOf('strip')
})

test('whoever comes back to home finds it there at once, so that nothing is pushed down', async () => {
  await send('monad', '0x0a', { end: { is: 'done', at: Date.now() }, amount: 9 })
  const strip = (
    <QueryClientProvider client={new QueryClient()}>
      <PendingStrip account={ACCOUNT} portfolio={undefined} />
    </QueryClientProvider>
  )
  const { unmount } = render(strip)
  await screen.findByText('9 MONAD')
  unmount()
  render(strip)
  expect(screen.getByText('9 MONAD')).toBeDefined()
  await forgetPaymentsOf('strip')
})

test('the first step of a private payment never passes for the payment', async () => {
  const ended = { end: { is: 'done', at: Date.now() }, to: '', amount: null } as const
  await send('monad', '0x03', { ...ended, use: 'begun', at: 1 })
  const strip = (
    <QueryClientProvider client={new QueryClient()}>
      <PendingStrip account={ACCOUNT} portfolio={undefined} />
    </QueryClientProvider>
  )
  render(strip)
  await screen.findByText('Not paid yet')
  await send('monad', '0x04', { ...ended, use: 'private', to: '0x05', amount: 5 })
  await screen.findByText('Arrived')
  expect(screen.queryByText('Not paid yet')).toBeNull()
  await forgetPaymentsOf('strip')
})

function answering(answers: Record<string, unknown>): void {
  vi.stubGlobal('fetch', async (_: string, { body }: { body: string }) => {
    const answer = ({ id, method }: { id: number; method: string }) => ({
      jsonrpc: '2.0',
      id,
      result: answers[method] ?? null,
    })
    const asked = JSON.parse(body) as Parameters<typeof answer>[0]
    return Response.json(Array.isArray(asked) ? asked.map(answer) : answer(asked))
  })
}

async function approve(network: string, nonce: number, at: number): Promise<void> {
  const hash = `0x${String(nonce).repeat(64)}` as const
  const tx = { to: `0x${String(nonce).repeat(40)}`, nonce, gas: 50_000n, gasPrice: 1n } as const
  const sender = { accountId: ACCOUNT.id, accountKind: 'hd', from: FROM, passkeyAccount: false } as const
  const evmChainId = activeChain(network).chainId ?? 0
  const record = newPendingRecord({ chainId: network, evmChainId, ...sender, tx, hash, at })
  if (!record) throw new Error('It lacks something.')
  await recordSent(record)
  await send(network, hash, { id: record.id, at, to: tx.to, amount: null, unlisted: true })
}

test('a step that keeps the account’s payments waiting can be sped up, and is no news before', async () => {
  answering({ eth_getTransactionByHash: {}, eth_getTransactionCount: '0x0' })
  await approve('base', 1, Date.now() - 90_000)
  await approve('base', 2, Date.now())
  render(
    <QueryClientProvider client={new QueryClient()}>
      <PendingStrip account={ACCOUNT} portfolio={undefined} />
    </QueryClientProvider>,
  )
  await screen.findByText('Transaction with 0x1111…1111')
  screen.getByRole('button', { name: 'Speed up' })
  expect(screen.queryByText('Transaction with 0x2222…2222')).toBeNull()
  await forgetPaymentsOf('strip')
})

test('the end of a step that a reload cut off is noted, also where nothing can be sped up', async () => {
  const transactionHash = `0x${'3'.repeat(64)}`
  answering({ eth_getTransactionReceipt: { transactionHash, status: '0x1', blockNumber: '0x1', logs: [] } })
  await approve('monad', 3, Date.now())
  render(
    <QueryClientProvider client={new QueryClient()}>
      <PendingStrip account={ACCOUNT} portfolio={undefined} />
    </QueryClientProvider>,
  )
  await waitFor(async () => expect(await knownPayments()).toMatchObject([{ end: { is: 'done' } }]))
  await forgetPaymentsOf('strip')
})
