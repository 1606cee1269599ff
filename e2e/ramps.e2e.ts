import { expect, test } from 'vitest'

import { confirmReview } from './confirmReview.ts'
import { passTime } from './passTime.ts'
import { photograph } from './photograph.ts'
import { button } from './press.ts'
import { openFeature } from './simpleHome.ts'
import { tokensOf } from './tokensOf.ts'
import { visitHome } from './visitHome.ts'

test('a cash-out whose restriction fails is posted once, restricted later, partly sold and taken back', async () => {
  const { page, world } = await visitHome({
    with: ['peer'],
    holds: ({ evmAddress }) => [
      ['base', evmAddress, '100', 'USDC'],
      ['base', evmAddress, '0.01'],
    ],
  })
  const peer = world.feature('peer')
  await peer.pausePolicy(true)
  await button(page, 'Withdraw').click()
  await button(page, 'Europe').click()
  await page.getByLabel('Amount to sell').fill('58,0')
  await page.getByText('€50.00').waitFor()
  await photograph(page, 'cashout-form')

  await button(page, 'US').click()
  await page.getByRole('radio', { name: /^Venmo/ }).check()
  await page.getByLabel('Your name on Venmo').fill('@Ada')
  await button(page, 'Sell 58 USDC for USD on Venmo').dblclick()
  await page.getByText(/^Your order is posted, but not restricted/).waitFor()
  await page.getByText('Waiting for a buyer', { exact: true }).waitFor()
  await page.getByText('Enter an amount.').waitFor()
  await photograph(page, 'cashout-partial')
  await peer.pausePolicy(false)
  await button(page, 'Restrict the order').click()
  await page.getByText('Order 1 is posted: 58 USDC for USD, paid to “@Ada” on Venmo.').waitFor()
  await page.getByText('Paid to “@Ada” on Venmo.', { exact: true }).waitFor()
  expect([await peer.isRestricted(1n), (await peer.book()).deposits.length]).toEqual([true, 1])

  await peer.commit(1n, 20_000_000n)
  await button(page, 'Refresh').click()
  await button(page, 'Paid, but not released?').click()
  await photograph(page, 'cashout-buyer')
  await confirmReview(page, 'Release the USDC')
  await page.getByText('20 of 58 USDC sold', { exact: true }).waitFor()
  await button(page, 'Take back 38 USDC').click()
  await page.getByText('Returned to you', { exact: true }).waitFor()
  await page.getByText('Balance 80').waitFor()

  await button(page, 'Close').click()
  await page.getByRole('button', { name: /^Cash-out .*Part of it came back/ }).waitFor()
  await openFeature(page, 'Withdraw')
  await button(page, 'US').click()
  await page.getByRole('radio', { name: /^Venmo/ }).check()
  await expect.poll(() => page.getByLabel('Your name on Venmo').inputValue()).toBe('@Ada')
})

test('ETH for the fee counts as soon as it is there, and a sold order tells by itself what came', async () => {
  const { page, world, account } = await visitHome({
    with: ['peer', 'sponsor', 'intents'],
    holds: ({ evmAddress }) => [
      ['base', evmAddress, '100', 'USDC'],
      ['monad', evmAddress, '20', 'USDC'],
    ],
    before: ({ page }) => page.clock.install(),
  })
  await button(page, 'Withdraw').click()
  await button(page, 'Europe').click()
  await page.getByLabel('Amount to sell').fill('58')
  const noGas = page.getByText(/^You need a little ETH on Base/)
  await button(page, 'Get ETH for $5').click()
  await confirmReview(page, /^Get [\d.]+ ETH for/)
  await expect.poll(() => tokensOf(world, account.evmAddress, 'USDC')).toBeLessThan(20_000_000n)
  // It comes after the sheet has stopped waiting, unless this machine is slow.
  const ended = page.getByText(/^(Your ETH is on its way|You have ETH for fees)/)
  await button(page, /^Waiting for your ETH/)
    .or(ended)
    .first()
    .waitFor()
  await page.clock.fastForward(181_000)
  await ended.first().waitFor()
  await button(page, 'Done').click()
  const look = async () => {
    await world.advance(15_000)
    await page.clock.runFor(2000)
    return noGas.isVisible()
  }
  await expect.poll(look).toBe(false)

  await page.getByLabel(/^Your name on/).fill('ada')
  await confirmReview(page, /^Sell 58 USDC/)
  await passTime(page, 'Waiting for a buyer')
  const notInTotal = page.getByText('Dollars that wait for a buyer aren’t in the total.')
  await expect.poll(() => notInTotal.count()).toBe(1)
  const peer = world.feature('peer')
  await peer.commit(1n, 58_000_000n)
  await passTime(page, 'A buyer is paying you')
  await world.advance(310_000)
  await passTime(page, 'Paid out')
  await page.getByText('€50.00 paid to you', { exact: true }).waitFor()
  await expect.poll(() => notInTotal.count()).toBe(0)
  await photograph(page, 'cashout-sold')

  await button(page, 'Close').click()
  await page
    .getByRole('button', { name: /^Cash-out/ })
    .first()
    .click()
  await page.getByRole('dialog').getByText('Arrived', { exact: true }).waitFor()
  await photograph(page, 'cashout-in-history')
})

test('a new phone tells of dollars that wait for a buyer, and when Peer doesn’t', async () => {
  const first = await visitHome({
    with: ['peer'],
    holds: ({ evmAddress }) => [
      ['base', evmAddress, '100', 'USDC'],
      ['base', evmAddress, '0.01'],
    ],
  })
  const { world, words } = first
  await button(first.page, 'Withdraw').click()
  await button(first.page, 'Europe').click()
  await first.page.getByLabel('Amount to sell').fill('58')
  await first.page.getByLabel(/^Your name on/).fill('ada')
  await confirmReview(first.page, /^Sell 58 USDC/)
  await first.page.getByText('Waiting for a buyer', { exact: true }).waitFor()
  await first.context.close()

  const mend = world.fault('peer', { status: 503, times: Infinity })
  const { page } = await visitHome({ beside: first, words, before: ({ page }) => page.clock.install() })
  await page.getByText('Peer couldn’t be read. What you have there may be missing here.').waitFor()
  mend()
  await page.clock.fastForward(600_000)
  await passTime(page, 'Dollars that wait for a buyer aren’t in the total.')
  expect(await page.getByText('Peer couldn’t be read').count()).toBe(0)
  await photograph(page, 'cashout-new-phone')
  await button(page, 'See the order').click()
  await page.getByText('Waiting for a buyer', { exact: true }).waitFor()
})

test('money comes in by deposit, and by card after its script failed once', async () => {
  const { page, context } = await visitHome({ with: ['onramps', 'routes'] })
  await button(page, 'Add').click()
  await page.getByRole('dialog').getByRole('button', { name: /card/i }).first().click()
  await page.getByRole('button', { name: /^Deposit USDC/ }).click()
  await page.frameLocator('[title=Blink]').getByText('Deposit 25 USDC').click()
  await page.getByText('Blink has sent your USDC.').waitFor()

  await page.getByText(/^ETH and SOL pay their own fees/).waitFor()
  const card = page.getByRole('button', { name: /^Buy with a card/ })
  await page.route('**/crypto-onramp-outer.js', (route) => route.abort(), { times: 1 })
  const [hosted] = await Promise.all([context.waitForEvent('page'), card.click()])
  await hosted.waitForURL(/\/x\/stripe\/buy/)
  expect(await hosted.evaluate(() => window.opener === null)).toBe(true)
  await hosted.close()
  await page.getByText(/^Stripe’s form didn’t load here/).waitFor()
  await photograph(page, 'card-panel')

  await card.click()
  await page.frameLocator('[title=Stripe]').getByText('Buy 50 USDC on Base').click()
  await page.getByText('You have USDC on Base').waitFor()
  await photograph(page, 'card-done')
  await button(page, 'Swap or move it').click()
  await page
    .getByRole('dialog', { name: 'Swap' })
    .getByText(/Balance 50\b/)
    .waitFor()
})

test('a swap begins with what a card has just bought, though its network is silent', async () => {
  const { page } = await visitHome({
    with: ['onramps'],
    holds: ({ evmAddress }) => [['monad', evmAddress, '25', 'USDC']],
    before: ({ world }) => world.fault('base', { status: 503, times: Infinity }),
  })
  await button(page, 'Add').click()
  await page.getByRole('dialog').getByRole('button', { name: /card/i }).first().click()
  await page.getByRole('button', { name: /^Buy with a card/ }).click()
  await page.frameLocator('[title=Stripe]').getByText('Buy 50 USDC on Base').click()
  await button(page, 'Swap or move it').click()
  const pays = page.getByRole('button', { name: /^Pay with: USDC.*Base/ })
  await expect.poll(() => pays.isVisible()).toBe(true)
})
