import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { FAULTS } from '#world/faults.ts'
import type { World } from '#world/world.ts'

import { confirmReview } from './confirmReview.ts'
import { look } from './look.ts'
import { unlock } from './newWallet.ts'
import { passTime } from './passTime.ts'
import { openFeature } from './simpleHome.ts'
import { type HomeOptions, visitHome } from './visitHome.ts'

const AGREE = /^I understand that NEAR Intents holds/

test('USDC on Base becomes Bitcoin, past a lying quote, a lost answer and a reload', async () => {
  const { page, world, account } = await visitWith(({ evmAddress, solanaAddress }) => [
    ['base', evmAddress, '0.01'],
    ['base', evmAddress, '250.123456', 'USDC'],
    ['solana', solanaAddress, '1'],
  ])
  const intents = world.feature('intents')
  await openFeature(page, 'NEAR Intents')
  await page.getByText('Balance 250.123456').waitFor()
  const send = async (coin: RegExp) => {
    await page.getByRole('button', { name: /^Coin to send/ }).click()
    await page.getByRole('dialog', { name: 'Coin to send' }).getByRole('button', { name: coin }).click()
  }
  await send(/^SOL/)
  await page.getByLabel('You send').fill('50')
  // It isn't the network fee that is missing.
  await page.getByText('You get at least').waitFor()
  await send(/^USDC/)
  await page.getByRole('button', { name: 'Max' }).click()
  await page.getByRole('button', { name: /^You receive/ }).click()
  await page.getByRole('button', { name: /^BTC Bitcoin/ }).click()
  await page.getByText('You get at least').waitFor()
  await page.getByLabel(AGREE).check()
  await look(page, 'intents-form')

  const recipient = '1BoatSLRHtKNngkdXEeobR76b53LETtpyT'
  intents.tamper = (request) => (request.dry ? request : { ...request, recipient })
  await confirmReview(page, 'Swap 250.123456 USDC for BTC on Bitcoin')
  await page.getByText('its recipient is not the one requested').waitFor()
  intents.tamper = undefined
  await page.getByRole('button', { name: 'Back', exact: true }).click()

  await world.mining('base', false)
  world.fault('base', FAULTS.sentThenDropped)
  await confirmReview(page, 'Swap 250.123456 USDC for BTC on Bitcoin')
  await page.getByText('Deposit sent, not confirmed').waitFor()
  await passTime(page, 'Back to swaps')
  await page.reload()
  await unlock(page)
  await openFeature(page, 'NEAR Intents')
  await page.getByRole('button', { name: /Deposit sent, not confirmed/ }).click()
  await page.getByRole('button', { name: 'Back to swaps' }).waitFor()
  expect(await page.getByRole('button', { name: /from ZELVAR/ }).count()).toBe(0)
  await look(page, 'intents-unconfirmed')

  await world.mining('base', true)
  await settle(world)
  await passTime(page, 'Swapped and delivered')
  await look(page, 'intents-delivered')
  expect(intents.orders).toMatchObject([
    { deposited: 0n },
    { deposited: 250_123_456n, recipient: account.bitcoinAddress, status: 'SUCCESS' },
  ])
})

test('on a small phone, the price, the whole cost and the box to tick are in sight where they count', async () => {
  const { page } = await visitWith(({ tronAddress }) => [
    ['tron', tronAddress, '25'],
    ['tron', tronAddress, '12', 'USDT'],
  ])
  await page.setViewportSize({ width: 375, height: 667 })
  await openFeature(page, 'NEAR Intents')
  await page.getByRole('button', { name: /^Coin to send/ }).click()
  await page.getByRole('dialog', { name: 'Coin to send' }).getByRole('button', { name: /^USDT/ }).click()
  await page.getByLabel('You send').fill('7')
  await page.getByRole('button', { name: /^You receive/ }).click()
  await page.getByRole('button', { name: /^BTC Bitcoin/ }).click()
  const price = page.getByRole('textbox', { name: 'You receive' })
  await expect.poll(() => price.inputValue()).toBe('0.000072')
  const isInSight = async (part: Locator) => {
    const { y = -1, height = 0 } = (await part.boundingBox()) ?? {}
    return y >= 0 && y + height <= 667
  }
  expect(await isInSight(price)).toBe(true)
  await page.getByText('Tick the box to go on.').scrollIntoViewIfNeeded()
  // Nearly four dollars go to the network.
  const cost = page.getByText(/^Costs \$3\.\d\d in all$/)
  expect(await Promise.all([cost, page.getByLabel(AGREE)].map(isInSight))).toEqual([true, true])
})

test('a deposit through Bitcoin’s send screen is refunded when the price runs away', async () => {
  const { page, world } = await visitWith(({ bitcoinAddress }) => [['bitcoin', bitcoinAddress, '0.05']])
  world.feature('intents').offersConfidential = false
  await openFeature(page, 'NEAR Intents')
  await page.getByLabel('You send').fill('0,01')
  await page.getByText('Confidential', { exact: true }).click()
  await page.getByText('The confidential route isn’t available').waitFor()
  await page.getByText('Standard', { exact: true }).click()
  await page.getByLabel(AGREE).check()
  await confirmReview(page, 'Swap 0.01 BTC for MON on Monad')

  // Left unpaid at first: the order offers its address and both ways to pay.
  await page.getByRole('button', { name: 'Send 0.01 BTC', exact: true }).waitFor()
  await look(page, 'intents-chain-send')
  await page.getByRole('button', { name: 'Close' }).click()
  await page.getByRole('button', { name: 'I sent it from elsewhere' }).waitFor()
  await look(page, 'intents-unpaid')
  await confirmReview(page, 'Send 0.01 BTC from ZELVAR')
  world.price('MON', 5)
  await confirmReview(page, /^Send 0.01 BTC$/)
  await page.getByRole('button', { name: 'Done' }).click()
  await page.getByText('Deposit transaction').waitFor()

  await settle(world)
  await passTime(page, 'Your BTC went back to your address')
  await page.getByRole('button', { name: 'New swap' }).click()
  await page.getByText('Recent swaps').scrollIntoViewIfNeeded()
  await look(page, 'intents-refunded')
  expect(world.feature('intents').orders).toMatchObject([{ deposited: 1_000_000n, status: 'REFUNDED' }])
})

test('change that waits for its block is offered by no swap, and what has arrived isn’t on its way any more', async () => {
  const { page, world } = await visitWith(({ bitcoinAddress }) => [['bitcoin', bitcoinAddress, '0.05']])
  await openFeature(page, 'NEAR Intents')
  await page.getByLabel('You send').fill('0.01')
  await page.getByLabel(AGREE).check()
  await confirmReview(page, 'Swap 0.01 BTC for MON on Monad')
  await world.mining('bitcoin', false)
  await confirmReview(page, /^Send 0.01 BTC$/)
  await page.getByRole('button', { name: 'Done' }).click()
  await page.getByRole('button', { name: 'Back to swaps' }).click()
  await page.getByText(/^0\.039\d* BTC more waits for a block/).waitFor()
  await page.getByText('Balance 0', { exact: true }).waitFor()
  await look(page, 'intents-waits')
  await page.getByRole('button', { name: 'Close' }).click()
  await openFeature(page, 'Bring to Monad')
  await page.getByText(/0\.039\d* BTC more waits for a block/).waitFor()
  await look(page, 'bridge-waits')
  await page.getByRole('button', { name: 'Close' }).click()

  await world.mining('bitcoin', true)
  await settle(world)
  await passTime(page, 'Arrived')
  await look(page, 'home-arrived')
})

test('the swap screen hands a pair with NEAR over to the intents network', async () => {
  const { page, world, account } = await visitWith(({ evmAddress }) => [['monad', evmAddress, '500']])
  const ask = async (amount: string) => {
    await openFeature(page, 'Swap')
    await page.getByText(/^Balance [1-9]/).waitFor()
    await page.getByLabel('You pay', { exact: true }).fill(amount)
    await pickNear(page)
    await page.getByRole('button', { name: /^Get/ }).click()
    await page.getByLabel(AGREE).check()
  }
  await ask('100')
  await look(page, 'intents-swap-review')
  // Both swaps stay under way, however slow this machine is.
  const tell = world.fault('intents', { on: /status/, status: 503, times: Infinity })
  await confirmReview(page, 'Swap 100 MON')
  await page.getByText('You can close this').waitFor()
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).last().click()

  await ask('50')
  await page.getByText('Your earlier swap (100 MON → NEAR) may still go through.').waitFor()
  await look(page, 'intents-swap-repeated')
  await confirmReview(page, 'Swap 50 MON')
  await page.getByText('You can close this').waitFor()
  tell()
  await settle(world)
  await passTime(page, 'Swapped and delivered')
  await look(page, 'intents-swap-done')
  expect(world.feature('intents').orders).toMatchObject([
    { deposited: 100n * 10n ** 18n, recipient: account.nearAddress },
    { deposited: 50n * 10n ** 18n, recipient: account.nearAddress },
  ])
})

test('a Stellar deposit carries its order’s memo', async () => {
  const { page, world } = await visitWith(({ stellarAddress }) => [['stellar', stellarAddress, '500']])
  await openFeature(page, 'NEAR Intents')
  await page.getByLabel('You send').fill('100')
  await look(page, 'intents-top')
  await page.getByLabel(AGREE).check()
  await confirmReview(page, 'Swap 100 XLM for MON on Monad')
  await confirmReview(page, /^Send 100 XLM$/)
  await page.getByRole('button', { name: 'Done' }).waitFor()
  await settle(world)
  expect(world.feature('intents').orders).toMatchObject([{ status: 'SUCCESS' }])
})

function visitWith(holds: NonNullable<HomeOptions['holds']>) {
  return visitHome({ with: ['intents'], holds, before: ({ page }) => page.clock.install() })
}

async function pickNear(page: Page) {
  await page.getByRole('button', { name: /^You receive/ }).click()
  await page.getByRole('dialog', { name: 'You receive' }).getByRole('textbox').fill('near')
  await page.getByRole('button', { name: /Through NEAR Intents/ }).click()
}

/** One step for the service to see the deposit, one for the fill. */
async function settle(world: World) {
  await world.advance(1_000)
  await world.advance(15_000)
}
