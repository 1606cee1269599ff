import { expect, onTestFinished, test, vi } from 'vitest'

import { findCoinPayment } from './findCoinPayment.ts'

test.each([
  ['xrp', 1, 'missing'],
  ['xrp', 31, 'over'],
  ['bitcoin', 31, 'missing'],
])('a %s payment that no node knows after %i hours is %s', async (network, hours, is) => {
  vi.stubGlobal('fetch', async (_: string, init?: RequestInit) =>
    init?.body
      ? Response.json({ result: { error: 'txnNotFound' } })
      : new Response('Transaction not found', { status: 404 }),
  )
  onTestFinished(() => void vi.unstubAllGlobals())
  const payment = {
    network,
    id: '1',
    hash: 'ab'.repeat(32),
    accountId: 'a',
    payer: 'p',
    to: 't',
    coin: { address: 'native', symbol: 'X' },
    amount: 1,
    at: Date.now() - hours * 3_600_000,
  }
  expect(await findCoinPayment(payment)).toEqual({ is })
})
