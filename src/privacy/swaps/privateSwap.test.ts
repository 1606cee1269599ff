import 'fake-indexeddb/auto'

import { afterEach, expect, test, vi } from 'vitest'

import { phraseWallet } from '#chains/testing/phraseWallet.ts'
import { FEE_RECIPIENT_EVM } from '#core/chains/fees.ts'
import { kvStore } from '#lib/kvStore.ts'
import type { Portfolio, PortfolioRow } from '#portfolio/core/portfolio.ts'
import { TOKENS } from '#world/evm/tokens.ts'
import { FAULTS } from '#world/faults.ts'

import { convertPrivately } from './convertPrivately.ts'
import { PRIVACY_OUTPUTS, privacyOutput } from './core/privacyOutputs.ts'
import type { HopRequest } from './core/swapRail.ts'
import { orderStatusText } from './orderStatusText.ts'
import { planPrivateSwap, type PrivateSwapPlan } from './planPrivateSwap.ts'
import { earlierTransfer, type PrivacyOrderRecord, privateSwapOrders } from './privateSwapOrders.ts'
import { readPrivacyForm, rowKey } from './readPrivacyForm.ts'
import { swapRails } from './swapRails.ts'
import { readRecipients } from './transferRecipients.ts'

// The stubbed `fetch` belongs to one test's world and must not answer for the next. Stored values
// go too, since `order` reads the first record it finds.
afterEach(async () => {
  vi.unstubAllGlobals()
  await kvStore.clear()
})

/**
 * 200 whole coins worth 200 dollars, so one dollar each unless a test overrides `usd`. A given
 * address replaces the known one while the decimals stay: USDC at six decimals gives a `raw` of
 * 200_000_000n.
 */
function holding(chainId: string, symbol: string, address?: string): PortfolioRow {
  const known = TOKENS[chainId]?.find((one) => one.symbol === symbol)
  const token = {
    chainId,
    address: address ?? known?.address ?? 'native',
    symbol,
    decimals: known?.decimals ?? 18,
  }
  return {
    chainId,
    chainName: chainId,
    token,
    raw: 200n * 10n ** BigInt(token.decimals),
    ui: 200,
    usd: 200,
    change24h: null,
    change7d: null,
    change30d: null,
    spark: null,
    acquired: true,
  }
}

// One EVM network for each test: the stored outbox would carry a nonce into the next world.

async function converting(row: PortfolioRow, outputId = 'xmr') {
  const { world, account, payer } = await phraseWallet({ with: ['exolix', 'intents'] })
  vi.stubGlobal('fetch', world.fetch)
  await world.fund(row.chainId, account.evmAddress, '5')
  // Comes on top of the native coin funded above, which pays the network's fee when the row is a
  // token.
  await world.fund(row.chainId, account.evmAddress, '200', row.token.symbol)
  const output = privacyOutput(outputId)
  // Fits only `xmr` and `zec`: any other output id would get the Zcash address.
  const recipient = outputId === 'xmr' ? account.moneroAddress : account.zcashAddress
  // Takes whole coins: 100n of a coin with six decimals becomes 100_000_000n.
  const plan = (amount = 100n) =>
    planPrivateSwap(
      {
        account,
        row,
        output,
        amountRaw: amount * 10n ** BigInt(row.token.decimals),
        recipient,
        recipientName: 'Aunt Rose',
      },
      swapRails,
    )
  // The rails can be replaced here, so that a test can alter one answer after the plan was made.
  const convert = (planned: PrivateSwapPlan, rails = swapRails) =>
    convertPrivately(planned, { keyring: payer.keyring, rails })
  // Undefined when nothing is stored, despite the cast.
  const order = async () => (await privateSwapOrders.read())[0] as PrivacyOrderRecord
  const recipients = () => readRecipients(payer.keyring, [account])
  return { world, plan, convert, order, recipients }
}

/**
 * `planPrivateSwap` answers with a sentence when it has no plan. Throwing it puts the reason into
 * the test's failure.
 */
const planned = (answer: PrivateSwapPlan | string): PrivateSwapPlan => {
  if (typeof answer === 'string') throw new Error(answer)
  return answer
}

test('the exchange gets the amount without the fee, which goes to the wallet’s own address', async () => {
  const { world, plan, convert, order, recipients } = await converting(holding('base', 'USDC'))
  const swap = planned(await plan())
  // 100 USDC less the fee of 0.4 is 99.6. There are no others: the intents table has no Monero,
  // and a hop is only asked for when the exchange gives no quote.
  expect(swap).toMatchObject({ quote: { provider: 'exolix' }, request: { amount: '99.6' }, others: [] })
  expect(await convert(swap)).toMatchObject({ is: 'done' })
  await world.advance(1_000)
  const [opened] = world.feature('exolix').orders
  expect(opened).toMatchObject({ amount: 99_600_000n, status: 'exchanging' })
  const base = await world.evm('base')
  const usdc = TOKENS['base']?.find(({ symbol }) => symbol === 'USDC')?.address
  // 400_000 base units are 0.4 USDC, just what the order's 99_600_000 leaves of 100.
  expect(await base.read('Token', usdc as `0x${string}`, 'balanceOf', [FEE_RECIPIENT_EVM])).toBe(400_000n)
  // The record keeps the whole amount spent, fee included, not the 99.6 of the order.
  expect(await order()).toMatchObject({ orderId: opened?.id, spend: '100 USDC', outputCode: 'XMR' })
  // Who gets it rests sealed.
  expect(JSON.stringify(await order())).not.toContain('Aunt')
  expect([...(await recipients()).values()]).toEqual(['Aunt Rose'])
})

test('a silent exchange is named, and nobody is said to refuse the swap', async () => {
  const { world, plan } = await converting(holding('base', 'USDC'))
  // A 503 is thrown by the exchange's `quote`, not read as a refusal. The plan holds the error
  // back and throws it once no rail has an offer.
  const mend = world.fault('exolix', { status: 503, times: Infinity })
  await expect(plan()).rejects.toThrow('Exolix doesn’t answer')
  mend()
  expect(planned(await plan()).quote.provider).toBe('exolix')
})

test('a coin that has fallen since home heard of it costs what it is worth now', async () => {
  // The row still values a coin at 3800 while the market says 3400, and the plan must take the
  // newer price.
  const { world, plan } = await converting({ ...holding('base', 'ETH'), usd: 200 * 3800 })
  world.price('ETH', 3400)
  expect(planned(await plan(1n)).payUsd).toBeCloseTo(3400)
})

test('what it costs is told by the market, not by the rails', async () => {
  const { world, plan } = await converting(holding('base', 'USDC'))
  const { payUsd, outUsd } = planned(await plan())
  expect([payUsd, outUsd]).toEqual([100, expect.closeTo(98.4, 0)])
  // Cuts the payout in the exchange's rate answers to a tenth and passes everything else through.
  vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
    const answer = await world.fetch(url, init)
    if (!url.includes('/rate')) return answer
    const rate = (await answer.json()) as { toAmount: number }
    return Response.json({ ...rate, toAmount: rate.toAmount / 10 })
  })
  // The market's price times the smaller payout: a tenth of about 98.4, within half a dollar of
  // 9.9. A poor rate thus shows up in dollars.
  expect(planned(await plan()).outUsd).toBeCloseTo(9.9, 0)
})

test('two rails compete for Zcash, and a deposit whose answer is lost is made once', async () => {
  const { world, plan, convert, order } = await converting(holding('monad', 'USDC'), 'zec')
  const swap = planned(await plan())
  // The rail that pays out more comes first and becomes `quote`.
  expect([swap.quote, ...swap.others].map(({ provider }) => provider)).toEqual(['intents', 'exolix'])

  world.fault('monad', FAULTS.sentThenDropped)
  // The conversion has ended before the stored hash is read, because the matcher's argument is
  // evaluated after `expect`.
  expect(await convert(swap)).toMatchObject({ is: 'done', hash: (await order()).depositTx })
  await world.advance(1_000)
  // The intents rail gets the full 100 USDC, as its price carries the fee. A second payment would
  // make this 200_000_000n.
  expect(world.feature('intents').orders).toMatchObject([{ deposited: 100_000_000n }])
})

test('an order that delivers over 3% less than the quote is not paid', async () => {
  const { world, plan, convert } = await converting(holding('ethereum', 'USDC'))
  const swap = planned(await plan())
  // Moves the market between quote and order, so that the order promises less than the plan did.
  world.price('XMR', 400)
  expect(await convert(swap)).toMatchObject({
    is: 'unsent',
    error: { message: expect.stringContaining('3%') },
  })
  expect(await privateSwapOrders.read()).toEqual([])
  world.price('USDC', 1)
  // Read without `planned`, because an amount under the minimum gives a sentence.
  expect(await plan(5n)).toMatch(/^This needs at least 8 USDC/)
})

test('an order whose deposit needs a memo is not paid', async () => {
  const { world, plan, convert } = await converting(holding('monad', 'USDC'), 'zec')
  const swap = planned(await plan())
  // Still opens a real order in the simulated service and only adds the memo to its answer.
  const intents = {
    ...swapRails.intents,
    createOrder: async (request: HopRequest) => ({
      ...(await swapRails.intents.createOrder(request)),
      depositMemo: '7',
    }),
  }
  expect(await convert(swap, { ...swapRails, intents })).toMatchObject({
    is: 'unsent',
    error: { message: expect.stringContaining('memo') as string },
  })
  // The order exists at the service, but nothing was paid into it.
  expect(world.feature('intents').orders).toMatchObject([{ deposited: 0n }])
})

test('only coins that the exchange can tell by their ticker can start', () => {
  // Has the ticker of USDC but another address, so the ticker alone must not let it in.
  const stranger = holding('base', 'USDC', `0x${'5'.repeat(40)}`)
  // Optimism can receive a swap but isn't in `EXOLIX_NETWORK`, so its ETH can't start one.
  const rows = [holding('optimism', 'ETH'), stranger, holding('solana', 'SOL'), holding('base', 'USDC')]
  const form = readPrivacyForm(
    { outputId: 'nothing', amount: '1', delivery: 'external', accountId: '', address: ' t1abc ' },
    { portfolio: { rows } as unknown as Portfolio, accounts: [], routeMin: 2 },
  )
  expect(form.rows.map(({ token }) => token.symbol)).toEqual(['SOL', 'USDC'])
  // An unknown output id falls back to Monero, and an amount of 1 is under the `routeMin` of 2.
  expect(form).toMatchObject({ output: PRIVACY_OUTPUTS[0], isRecipient: false, fault: 'belowMin' })
})

test('an amount that was typed for a coin is none of another, once that coin is gone', () => {
  const [usdc, sol] = [holding('base', 'USDC'), holding('solana', 'SOL')]
  const typed = { outputId: 'xmr', amount: '100', delivery: 'mine', accountId: '', address: '' } as const
  const amountOf = (rows: readonly PortfolioRow[]) =>
    readPrivacyForm(
      { ...typed, rowKey: rowKey(usdc) },
      { portfolio: { rows } as unknown as Portfolio, accounts: [] },
    ).amountRaw
  // The row's key finds USDC although SOL is listed first. With USDC gone the amount is 0n, not
  // 100 SOL.
  expect([amountOf([sol, usdc]), amountOf([sol])]).toEqual([100_000_000n, 0n])
})

// ETH pays its own network fee here: all 200 leave nothing for it, 199 leave one.
test.each([
  ['200', 'noFee'],
  ['199', undefined],
])('%s of 200 ETH: an order whose deposit would leave nothing for its fee isn’t made', (amount, fault) => {
  const fields = { outputId: 'xmr', amount, delivery: 'mine', accountId: '', address: '' } as const
  const portfolio = { rows: [holding('base', 'ETH')] } as unknown as Portfolio
  expect(readPrivacyForm(fields, { portfolio, accounts: [] }).fault).toBe(fault)
})

// The last case has a status that `serviceWords` doesn't let through, so a dash takes its place.
test.each([
  [{ status: 'wait' }, 'Not paid'],
  [{ status: 'wait', depositTx: '0x1', depositUnconfirmed: true as const }, 'Don’t send it again'],
  [{ status: 'overdue' }, 'Not paid'],
  [{ status: 'overdue', depositTx: '0x1' }, 'refunded'],
  [{ status: 'FAILED', depositTx: '0x1' }, 'The service has the money'],
  [{ status: 'visit evil.example', depositTx: '0x1' }, '“—”'],
])('an order with %j says where the money is', (order, words) => {
  expect(orderStatusText(order).text).toContain(words)
})

// Each case changes one paid transfer made just now. Two days is past the one day for which an
// unseen delivery counts as news.
test.each([
  ['is on its way', { status: 'exchanging' }, true],
  ['went through after a reload', { status: 'SUCCESS' }, true],
  ['was seen', { status: 'SUCCESS', seen: true as const }, false],
  ['is two days old', { status: 'SUCCESS', createdAt: Date.now() - 2 * 86_400_000 }, false],
  ['was refunded', { status: 'refunded' }, false],
  ['was never paid', { status: 'wait', depositTx: undefined }, false],
])('an equal transfer that %s: named before the next is %s', (_, changed, isNamed) => {
  const order = {
    orderId: '1',
    outputCode: 'XMR',
    spend: '0.1 ETH',
    createdAt: Date.now(),
    depositTx: '0x1',
    ...changed,
  }
  const next = { spend: '0.1 ETH', symbol: 'ETH', outputCode: 'XMR' }
  expect(earlierTransfer([order], next) !== undefined).toBe(isNamed)
})
