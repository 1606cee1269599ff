import { describe, expect, onTestFinished, test } from 'vitest'

import { INTENT_MONAD } from '#intents/core/fixedAssets.ts'
import { testContext } from '#keyring/worker/testing/testContext.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { intentsAssetFor } from '#privacy/swaps/core/intentsAssetFor.ts'
import { intentsStatusWord } from '#privacy/swaps/core/intentsStatusWord.ts'
import { PRIVACY_OUTPUTS } from '#privacy/swaps/core/privacyOutputs.ts'
import type { HopRequest } from '#privacy/swaps/core/swapRail.ts'
import { createWorld } from '#world/world.ts'

import { ExolixProvider } from './ExolixProvider.ts'
import { HopPrivacyProvider } from './HopPrivacyProvider.ts'
import { IntentsPrivacyProvider } from './IntentsPrivacyProvider.ts'
import { createXmrIn, type MoneroExit, quoteXmrIn, xmrInStatus } from './moneroExit.ts'

async function setUp() {
  const [world, context] = await Promise.all([createWorld({ with: ['exolix', 'intents'] }), testContext()])
  onTestFinished(world.close)
  const [account] = context.accounts()
  if (!account) throw new Error('No account')
  const request = (changed: Partial<HopRequest> = {}): HopRequest => ({
    coinFrom: 'USDC',
    networkFrom: 'BASE',
    coinTo: 'XMR',
    networkTo: 'XMR',
    amount: '100',
    withdrawalAddress: account.moneroAddress,
    refundAddress: account.evmAddress,
    bridgeRefundAddress: account.solanaAddress,
    ...changed,
  })
  const hop = { coinFrom: 'USDT0', networkFrom: 'MONAD' }
  return { world, account, request, hop }
}

/** Answers of a service that only this test has. */
const answering =
  (answer: unknown, status = 200): Fetch =>
  async () =>
    Response.json(answer, { status })

test('the assets are those of the intents network, and none is Monero', () => {
  expect(intentsAssetFor('usdc', 'base')).toMatchObject({ symbol: 'USDC', chainId: 'base', decimals: 6 })
  expect(intentsAssetFor('XMR', 'XMR')).toBeUndefined()
  expect(intentsAssetFor('constructor', 'constructor')).toBeUndefined()
  const carried = PRIVACY_OUTPUTS.filter(({ code, network }) => intentsAssetFor(code, network))
  expect(carried.map(({ id }) => id).join(' ')).toBe(
    'zec sol eth eth-base eth-arb usdc-sol usdc-base xrp xlm trx near usdc-near',
  )
  expect(['INCOMPLETE_DEPOSIT', 'REFUNDED', 'UNKNOWN'].map(intentsStatusWord)).toEqual([
    'confirmation',
    'refunded',
    'unknown',
  ])
})

describe('the exchange', () => {
  test('takes an exact amount as a JSON number and pays out', async () => {
    const { world, request } = await setUp()
    const exchange = new ExolixProvider(world.fetch)
    const amount = '100.123456789012345678'
    const quote = await exchange.quote(request({ amount }))
    expect(quote).toMatchObject({ fromAmount: amount, minAmount: expect.closeTo(8, 1) })
    const order = await exchange.createOrder(request({ amount }))
    expect(order.depositAmount).toBe(amount)
    expect(world.requests.at(-1)?.body).toContain(`{"amount":${amount},`)
    expect(await exchange.status(order.orderId)).toEqual({ status: 'wait' })
    await world.fund('base', order.depositAddress, '100', 'USDC')
    await world.advance(1_000)
    await world.advance(30_000)
    expect(await exchange.status(order.orderId)).toEqual({ status: 'success', hash: expect.any(String) })
  })

  test.each([
    [{ rate: 2 }, undefined],
    [{ toAmount: 3 }, { toAmount: 3, rate: 0, minAmount: 0, maxAmount: Infinity }],
  ])('a rate of %j is %j', async (answer, quote) => {
    const { request } = await setUp()
    const found = await new ExolixProvider(answering(answer)).quote(request())
    expect({ found }).toMatchObject({ found: quote })
  })

  test.each([
    [{}, 500, 'Exolix order failed: HTTP 500'],
    [{ id: 'a' }, 201, 'Exolix order missing deposit details'],
    [{ id: 'a', depositAddress: 'b', withdrawalAddress: 'c' }, 201, 'pays another address'],
    [{ id: 'a', depositAddress: 'b', amount: 500 }, 201, 'asks for another amount'],
  ])('an order of %j (%i) is refused', async (answer, status, refusal) => {
    const { request } = await setUp()
    await expect(new ExolixProvider(answering(answer, status)).createOrder(request())).rejects.toThrow(
      refusal,
    )
    expect(await new ExolixProvider(answering({}, 404)).status('a')).toEqual({ status: 'unknown' })
  })
})

test('the intents network refuses what it can’t refund or doesn’t carry', async () => {
  const { world, account, request } = await setUp()
  const intents = new IntentsPrivacyProvider(world.fetch)
  const zcash = request({ coinTo: 'ZEC', networkTo: 'ZEC', withdrawalAddress: account.zcashAddress })
  expect(await intents.quote(zcash)).toMatchObject({ provider: 'intents', minAmount: 0 })
  expect(await intents.quote(request())).toBeUndefined()
  await expect(intents.createOrder(request())).rejects.toThrow('NEAR Intents does not carry that pair.')
  await expect(intents.createOrder({ ...zcash, refundAddress: '' })).rejects.toThrow('A refund address')
  const order = await intents.createOrder(zcash)
  expect(order).toMatchObject({ depositAmount: '100', orderId: order.depositAddress })
})

describe('a hop', () => {
  test('goes through SOL into Monero', async () => {
    const { world, request, hop } = await setUp()
    const provider = new HopPrivacyProvider(world.fetch)
    const quote = await provider.quote(request(hop))
    const order = await provider.createOrder(request(hop))
    expect(order.toAmount).toBeCloseTo(quote?.toAmount ?? 0, 3)
    expect((await provider.status(order.orderId)).status).toBe('wait')
    await world.fund('monad', order.depositAddress, '100', 'USDT0')
    const words = new Set<string>()
    for (let step = 0; step < 6; step++) {
      await world.advance(12_000)
      words.add((await provider.status(order.orderId)).status)
    }
    expect([...words].join(' ')).toMatch(/^exchanging .*success$/)
    const [paid] = world.feature('exolix').orders
    expect(paid).toMatchObject({ from: { symbol: 'SOL' }, to: { symbol: 'XMR' }, status: 'success' })
  })

  test.each<[string, Partial<HopRequest>, string]>([
    ['from SOL itself', { coinFrom: 'SOL', networkFrom: 'SOL' }, 'only carries assets'],
    ['into Zcash', { coinTo: 'ZEC' }, 'only carries assets'],
    ['without a refund', { refundAddress: '' }, 'A refund address'],
    [
      'with an EVM address for the SOL',
      { bridgeRefundAddress: `0x${'1'.repeat(40)}` },
      'your Solana address',
    ],
    ['below the minimum', { amount: '8.5' }, 'below the exchange minimum'],
  ])('%s is refused before anything is paid', async (_, changed, refusal) => {
    const { world, request, hop } = await setUp()
    const provider = new HopPrivacyProvider(world.fetch)
    await expect(provider.createOrder(request({ ...hop, ...changed }))).rejects.toThrow(refusal)
    expect(world.feature('exolix').orders).toEqual([])
  })

  test('expects no more Monero than the SOL that is left for it', async () => {
    const { world, request, hop } = await setUp()
    const quote = await new HopPrivacyProvider(world.fetch).quote(request(hop))
    // The price moves between the two legs of the order.
    const moving: Fetch = async (url, init) => {
      const answer = await world.fetch(url, init)
      if (world.requests.at(-1)?.url.endsWith('/transactions')) world.price('SOL', 1000)
      return answer
    }
    const { toAmount } = await new HopPrivacyProvider(moving).createOrder(request(hop))
    expect(toAmount).toBeLessThan((quote?.toAmount ?? 0) / 2)
  })

  test('names the amount that would be enough', async () => {
    const { world, request, hop } = await setUp()
    const { minAmount = 0 } =
      (await new HopPrivacyProvider(world.fetch).quote(request({ ...hop, amount: '8.5' }))) ?? {}
    expect(minAmount).toBeGreaterThan(8.8)
    expect(minAmount).toBeLessThan(9.2)
    expect(await new HopPrivacyProvider(world.fetch).status('one')).toEqual({ status: 'unknown' })
  })
})

test('Monero leaves through SOL into Monad', async () => {
  const { world, account } = await setUp()
  const [destination] = INTENT_MONAD.filter(({ symbol }) => symbol === 'USDT0')
  if (!destination) throw new Error('No USDT0')
  const exit: MoneroExit = {
    amount: '0.5',
    destination,
    recipient: account.evmAddress,
    solRefund: account.solanaAddress,
    deadlineHours: 3,
    xmrRefund: account.moneroAddress,
  }
  const quote = await quoteXmrIn(exit, world.fetch)
  expect(quote?.out).toBeGreaterThan(150)
  expect(await quoteXmrIn({ ...exit, solRefund: '' }, world.fetch)).toBeUndefined()
  await expect(createXmrIn({ ...exit, amount: '0.001' }, world.fetch)).rejects.toThrow('no quote')

  const order = await createXmrIn(exit, world.fetch)
  expect(order).toMatchObject({ depositAmount: '0.5', expected: expect.closeTo(quote?.out ?? 0, 0) })
  // Early enough for the XMR to get there.
  const openForMs = Date.parse(order.deadline ?? '') - Date.now()
  expect(openForMs).toBeCloseTo((exit.deadlineHours - 1) * 3_600_000, -5)
  world.feature('exolix').tamper = (answer) => ({ ...answer, amountTo: 0.1 })
  expect((await createXmrIn(exit, world.fetch)).expected).toBeLessThan(50)
  const status = () => xmrInStatus(order.exolixId, order.hopDeposit, world.fetch)
  expect(await status()).toEqual({ status: 'wait' })
  await world.fund('monero', order.depositAddress, '0.5')
  await world.advance(1_000)
  await world.advance(21_000)
  expect(await status()).toEqual({ status: 'delivering' })
  await world.advance(1_000)
  await world.advance(12_000)
  expect(await status()).toEqual({ status: 'SUCCESS', hash: expect.any(String) })
})
