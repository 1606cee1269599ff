import 'fake-indexeddb/auto'

import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import { addPayment, forgetPaymentsOf, type Payment } from '#chains/payments.ts'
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
