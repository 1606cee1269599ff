import 'fake-indexeddb/auto'

import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { act, fireEvent, render, screen } from '@testing-library/react'
import { expect, onTestFinished, test, vi } from 'vitest'

import { confirmReview } from '#app/ui/testing/confirmReview.ts'
import { executeUtxoSend, prepareUtxoSend } from '#chains/utxo/utxoSend.ts'
import { phraseWallet } from '#chains/testing/phraseWallet.ts'

import { UtxoSendPanel } from './UtxoSendPanel.tsx'

test('after a payment the form says what is free, and that the rest waits for a block', async () => {
  const { world, account, friend, payer } = await phraseWallet()
  await world.fund('bitcoin', account.bitcoinAddress, '1')
  await world.mining('bitcoin', false)
  const plan = await prepareUtxoSend('bitcoin', { ...payer, to: friend.bitcoinAddress, amountText: '0.4' })
  expect(await executeUtxoSend(plan)).toMatchObject({ onItsWay: true })
  vi.stubGlobal('fetch', world.fetch)
  onTestFinished(() => void vi.unstubAllGlobals())
  render(
    <QueryClientProvider client={new QueryClient()}>
      <UtxoSendPanel coin="bitcoin" account={account} max={1} onClose={() => undefined} />
    </QueryClientProvider>,
  )
  await screen.findByText('Balance 0')
  screen.getByText(/^0\.5999\d+ BTC more waits for a block/)
  fireEvent.change(screen.getByLabelText('Amount in BTC'), { target: { value: '0.1' } })
  screen.getByText(/^You can send up to 0 BTC\. 0\.5999\d+ BTC more waits for a block/)
})

test('a Bitcoin payment isn’t signed at the fee of some minutes ago', async () => {
  const { world, account, friend } = await phraseWallet()
  await world.fund('bitcoin', account.bitcoinAddress, '1')
  let perByte = 2
  const ask = (url: string, init?: RequestInit) =>
    url.includes('fee-estimates')
      ? Promise.resolve(Response.json({ 3: perByte, 6: perByte }))
      : world.fetch(url, init)
  vi.stubGlobal('fetch', ask)
  vi.useFakeTimers({ shouldAdvanceTime: true })
  onTestFinished(() => {
    vi.useRealTimers()
    vi.unstubAllGlobals()
  })
  render(
    <QueryClientProvider client={new QueryClient()}>
      <UtxoSendPanel
        coin="bitcoin"
        account={account}
        max={1}
        maxRaw={100_000_000n}
        initialTo={friend.bitcoinAddress}
        initialAmount="0.5"
        onClose={() => undefined}
      />
    </QueryClientProvider>,
  )
  fireEvent.click(screen.getByRole('button', { name: 'Review' }))
  await screen.findByRole('button', { name: /^Send 0.5/ }, { timeout: 5000 })
  const fee = () => /~([\d.]+) BTC/.exec(document.body.textContent)?.[1]
  const before = Number(fee())
  perByte = 40
  await act(() => vi.advanceTimersByTimeAsync(5 * 60_000))
  expect(screen.queryByRole('button', { name: /^Send 0.5/ })).toBeNull()
  await confirmReview('Get a new quote')
  await screen.findByRole('button', { name: /^Send 0.5/ }, { timeout: 5000 })
  expect(Number(fee())).toBeCloseTo(20 * before, 8)
})
