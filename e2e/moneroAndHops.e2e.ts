import { expect, test } from 'vitest'

import { FAULTS } from '#world/faults.ts'
import type { World } from '#world/world.ts'

import { confirmReview } from './confirmReview.ts'
import { look } from './look.ts'
import { unlock } from './newWallet.ts'
import { passTime } from './passTime.ts'
import { openFeature } from './simpleHome.ts'
import { POWER, visitHome } from './visitHome.ts'

const MIRA = '44AFFq5kSiGBoZ4NMDwYtN18obc8AemS33DBLWs3H7otXft3XjrpDtQGv7SqSsaBYBb98uNbr2VBBEt7f2wfn3RVGQBEP3A'

test('Monero is sent once, though no server says that it took it', async () => {
  const { page, world } = await visitHome({
    settings: POWER,
    holds: ({ moneroAddress }) => [['monero', moneroAddress, '2']],
    before: (home) => home.page.clock.install(),
  })
  await page.getByRole('button', { name: /^Monero/ }).click()
  await page.getByText('Can be sent now').waitFor()
  await look(page, 'monero-hub')
  await page.getByRole('button', { name: /^Send XMR/ }).click()
  await page.getByLabel('To', { exact: true }).fill(MIRA)
  await page.getByLabel('Amount in XMR').fill('0,5')
  await look(page, 'monero-form')
  await page.getByRole('button', { name: 'Review' }).click()
  await look(page, 'monero-review')
  const mends = [
    world.fault('mlws', { on: /submit_raw_tx/, acceptThenDrop: true, times: Infinity }),
    world.fault('mlws', { on: /get_address_txs/, status: 503, times: Infinity }),
    world.fault('monero-node', { status: 503, times: Infinity }),
  ]
  await confirmReview(page, 'Send 0.5 XMR')
  await passTime(page, 'It may have arrived')
  await look(page, 'monero-unsure')
  for (const mend of mends) mend()
  await passTime(page, 'Sent 0.5 XMR')
  await look(page, 'monero-sent')
  await page.getByRole('button', { name: 'Done' }).click()
  await page.getByText('Locked for some minutes').first().waitFor()
  await page
    .getByText(/^1\.4998 XMR/)
    .first()
    .waitFor()
  const offered = world.requests.filter(({ url }) => url.endsWith('/submit_raw_tx'))
  expect(new Set(offered.map(({ body }) => body)).size).toBe(1)
})

test('a hop into Monero survives a lost answer and a reload, and pays once', async () => {
  const { page, world, account } = await visitHome({
    with: ['exolix', 'intents'],
    holds: ({ evmAddress }) => [
      ['monad', evmAddress, '5'],
      ['monad', evmAddress, '120.5', 'USDT0'],
    ],
    before: (home) => home.page.clock.install(),
  })
  // An amount is for the coin that is worth most as far as is known when it is typed.
  const dollars = page.getByRole('button', { name: /\$120\.5/ })
  await dollars.waitFor()
  await openFeature(page, 'Private transfer')
  await page.getByRole('textbox', { name: 'You pay' }).fill('100,5')
  await look(page, 'hop-form')
  world.fault('exolix', { on: /POST|transactions/, status: 500 })
  await page.getByRole('button', { name: 'See the price' }).click()
  await page.getByText('NEAR Intents, then Exolix').waitFor()
  await look(page, 'hop-review')
  await confirmReview(page, 'Convert 100.5 USDT0')
  await page.getByText('Exolix order failed: HTTP 500').waitFor()
  await look(page, 'hop-refused')
  await page.getByRole('button', { name: 'Try again' }).click()

  await world.mining('monad', false)
  world.fault('monad', FAULTS.sentThenDropped)
  await confirmReview(page, 'Convert 100.5 USDT0')
  await passTime(page, 'not confirmed yet')
  await look(page, 'hop-unsure')
  await page.reload()
  await unlock(page)
  await dollars.waitFor()
  await openFeature(page, 'Private transfer')
  await page.getByText('Payment sent, not confirmed yet').waitFor()
  await page.getByRole('textbox', { name: 'You pay' }).fill('100,5')
  await page.getByRole('button', { name: 'See the price' }).click()
  await page.getByLabel('This is another swap of 100.5 USDT0.').waitFor()
  await look(page, 'hop-repeated')
  await page.getByRole('button', { name: 'Change it' }).click()
  await world.mining('monad', true)
  await settle(world)
  // Home's own strip says so, too.
  await passTime(page, page.getByRole('button', { name: /^100\.5 USDT0 → XMR.*Arrived/ }))
  await look(page, 'hop-arrived')
  expect(world.feature('intents').orders).toMatchObject([{ deposited: 100_500_000n, status: 'SUCCESS' }])
  expect(world.feature('exolix').orders).toMatchObject([
    { status: 'success', withdrawalAddress: account.moneroAddress, to: { symbol: 'XMR' } },
  ])
})

test('Monero becomes USDC on Monad, and the fee is taken there', async () => {
  const { page, world, account } = await visitHome({
    with: ['exolix', 'intents'],
    settings: POWER,
    holds: ({ moneroAddress, evmAddress }) => [
      ['monero', moneroAddress, '2'],
      ['monad', evmAddress, '5'],
    ],
    before: (home) => home.page.clock.install(),
  })
  await page.getByRole('button', { name: /^Monero/ }).click()
  await page.getByRole('button', { name: /^Bring to Monad/ }).click()
  await page.getByRole('button', { name: 'USDC', exact: true }).click()
  await page.getByRole('textbox', { name: 'You send' }).fill('0.5')
  await passTime(page, 'I understand that Exolix')
  await page.getByRole('checkbox').check()
  await look(page, 'bridge-form')
  await confirmReview(page, 'Bring 0.5 XMR')
  await page.getByText('Send exactly 0.5 XMR').waitFor()
  await look(page, 'bridge-order')
  await confirmReview(page, 'Send 0.5 XMR from ZELVAR')
  await confirmReview(page, 'Send 0.5 XMR')
  await page.getByRole('button', { name: 'Done' }).click()
  await settle(world)
  await passTime(page, page.getByRole('dialog').getByText('Arrived', { exact: true }))
  await look(page, 'bridge-arrived')
  // The fee has left the account by the next look at the orders.
  await page.getByRole('button', { name: 'Bring in something else' }).click()
  await passTime(page, 'fee paid')
  expect(world.feature('exolix').orders).toMatchObject([
    { status: 'success', amount: 500_000_000_000n, withdrawalAddress: account.evmAddress },
  ])
})

/** Each service needs a step to see its deposit and one to pay out. */
async function settle(world: World) {
  for (let step = 0; step < 6; step++) await world.advance(12_000)
}
