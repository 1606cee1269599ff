import 'fake-indexeddb/auto'

import { afterEach, expect, test, vi } from 'vitest'

import { readPayments } from '#chains/payments.ts'
import { ONECLICK_DIRECT } from '#config/deployment/intents.ts'
import { intentStatus } from '#intents/intentStatus.ts'
import { statusLine } from '#intents/statusLine.ts'
import { found, trading } from '#intents/testing/trading.ts'

import { walletPayer } from './walletPayer.ts'

afterEach(() => void vi.unstubAllGlobals())

test.each([
  ['USDC base', 'NEAR near'],
  ['ETH ethereum', 'XRP xrp'],
  ['SOL solana', 'TON ton'],
  ['USDC solana', 'DOGE dogecoin'],
  ['NEAR near', 'BTC bitcoin'],
  ['QTC quantus', 'USDT tron'],
  ['STRK starknet', 'SUI sui'],
])('%s becomes %s, and two tabs that pay at once make one deposit', async (from, to) => {
  const { world, open, stored } = await trading(from, to, walletPayer)
  const { order, pay } = await open()
  const outcomes = await Promise.all([pay(), pay()])
  expect(outcomes.map(({ is }) => is).toSorted()).toEqual(['done', 'unsent'])
  expect(outcomes).toContainEqual(expect.objectContaining({ is: 'done', hash: (await stored()).depositTx }))
  expect(statusLine(await stored()).text).toMatch(/^Deposit sent\. /)
  const listed = (await readPayments()).filter((payment) => payment.to === order.depositAddress)
  expect(listed).toMatchObject([{ amount: 2, use: 'swap', end: { is: 'done' } }])
  await world.advance(1_000)
  await world.advance(15_000)
  const [known] = world.feature('intents').orders
  expect(known?.deposited).toBe(known?.amountIn)
  expect(await intentStatus(order.depositAddress, null, world.fetch, ONECLICK_DIRECT)).toMatchObject({
    status: 'SUCCESS',
    destinationTx: known?.payout,
  })
})

test.each([
  ['MON monad', 'NEAR near'],
  ['NEAR near', 'BTC bitcoin'],
])('%s is not broadcast when its hash can’t be stored', async (from, to) => {
  const { world, ledger, open } = await trading(from, to, walletPayer)
  const { pay } = await open()
  vi.spyOn(ledger, 'change').mockRejectedValueOnce(new Error('The disk is full'))
  expect(await pay()).toMatchObject({ is: 'unsent' })
  await world.advance(1_000)
  expect(world.feature('intents').orders[0]?.deposited).toBe(0n)
  expect(await pay()).toMatchObject({ is: 'done' })
})

test('a NEAR token is never paid in NEAR', async () => {
  const { catalogue } = await trading()
  const token = found(catalogue.find(({ kind, contract }) => kind === 'near' && contract))
  expect(walletPayer({ token })).toBeUndefined()
})
