import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

import type { World } from '#world/world.ts'

import { confirmReview } from './confirmReview.ts'
import { look } from './look.ts'
import { unlock } from './newWallet.ts'
import { passTime } from './passTime.ts'
import { photograph } from './photograph.ts'
import { POWER, visitHome } from './visitHome.ts'

const MIRA = 'bc1qw508d6qejxtdg4y5r3zarvary0c5xw7kv8f3t4'
const EXCHANGE = 'rEb8TK3gBgk5auZkwc6sHnwrGVJH8DuaLh'

const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).last().click()
const row = (page: Page, symbol: string) => page.getByRole('button', { name: new RegExp(`^${symbol} `) })
const openSend = async (page: Page, symbol: string) => {
  await row(page, symbol).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Send', exact: true }).click()
}
const recipient = (page: Page) => page.getByLabel('To', { exact: true })

async function receipt(page: Page, world: World): Promise<string> {
  const link = await page.getByRole('dialog').locator('a[href*="/tx/"]').getAttribute('href')
  return (await world.fetch(link ?? '')).text()
}

test('Bitcoin is paid once, though the explorer goes silent after taking it', async () => {
  const { page, world } = await visitHome({
    settings: POWER,
    holds: ({ bitcoinAddress }) => [
      ['bitcoin', bitcoinAddress, '0.03'],
      ['bitcoin', bitcoinAddress, '0.02'],
    ],
    before: (home) => home.page.clock.install(),
  })
  await openSend(page, 'BTC')
  await recipient(page).fill(MIRA.slice(0, -1))
  await page.getByText('That isn’t an address on Bitcoin.').waitFor()
  await recipient(page).fill(`bitcoin:${MIRA}?label=Mira`)
  await page.getByLabel('Amount in BTC').fill('0,04')
  await photograph(page, 'bitcoin-form')
  await press(page, 'Review')
  await page.getByText('0.04000836 BTC').waitFor()
  await photograph(page, 'bitcoin-review')

  const mends = [
    world.fault('bitcoin', { on: /\/api\/tx $/, acceptThenDrop: true, times: Infinity }),
    world.fault('bitcoin', { status: 503, times: Infinity }),
  ]
  await confirmReview(page, 'Send 0.04 BTC')
  await passTime(page, 'It may have arrived')
  await photograph(page, 'bitcoin-unsure')
  await page.keyboard.press('Escape')
  await page.getByText('could pay twice. Leave anyway?').waitFor()
  await photograph(page, 'bitcoin-leaving')
  await press(page, 'Keep looking')

  for (const mend of mends) mend()
  await passTime(page, 'Sent 0.04 BTC')
  await photograph(page, 'bitcoin-sent')
  const paid = await (await world.fetch(`/x/bitcoin/api/address/${MIRA}`)).json()
  expect(paid).toMatchObject({ chain_stats: { funded_txo_count: 1, funded_txo_sum: 4_000_000 } })
  await press(page, 'Done')
  await row(page, 'BTC').getByText('0.00999164').waitFor()
})

test('a payment whose answer was lost is found after a reload', async () => {
  const { page, world } = await visitHome({
    settings: POWER,
    holds: ({ bitcoinAddress }) => [['bitcoin', bitcoinAddress, '0.03']],
  })
  const review = async () => {
    await openSend(page, 'BTC')
    await recipient(page).fill(MIRA)
    await page.getByLabel('Amount in BTC').fill('0.01')
    await press(page, 'Review')
    await page.getByText('Check and send').waitFor()
  }
  await review()
  const mends = [
    world.fault('bitcoin', { on: /\/api\/tx $/, acceptThenDrop: true, times: Infinity }),
    world.fault('bitcoin', { status: 503, times: Infinity }),
  ]
  const lookedUp = page.waitForResponse(/\/api\/tx\/\w+/)
  await confirmReview(page, 'Send 0.01 BTC')
  await lookedUp
  await page.reload()
  for (const mend of mends) mend()
  await unlock(page)

  await review()
  await page.getByText(/^You sent 0\.01 BTC there at .*, and it arrived$/).waitFor()
  expect(await page.getByRole('button', { name: 'Send 0.01 BTC' }).isDisabled()).toBe(true)
  expect(await receipt(page, world)).toContain('0.01 BTC')
  await look(page, 'bitcoin-earlier')
})

test('XRP reaches an exchange with its tag, and Sui loads its builder only when it is needed', async () => {
  const scripts: string[] = []
  const { page, world } = await visitHome({
    settings: POWER,
    holds: ({ xrpAddress, suiAddress }) => [
      ['xrp', xrpAddress, '30'],
      ['xrp', EXCHANGE, '100'],
      ['sui', suiAddress, '4'],
    ],
    before: (home) => home.page.on('request', (request) => void scripts.push(request.url())),
  })
  await row(page, 'XRP').waitFor()
  expect(
    scripts.filter((url) => /(Utxo|AccountChain|Sui|Aptos|Cosmos|Algorand)SendPanel|buildSui/.test(url)),
  ).toEqual([])

  await openSend(page, 'XRP')
  await recipient(page).fill(EXCHANGE)
  await press(page, 'Max')
  await press(page, 'Review')
  await page.getByText('without its destination tag').waitFor()
  expect(await page.getByRole('button', { name: 'Send 29 XRP' }).isDisabled()).toBe(true)
  await look(page, 'xrp-no-tag')

  await press(page, 'Change it')
  const tag = page.getByLabel('Destination tag')
  await tag.fill('4294967296')
  await page.getByText('No destination tag is that large.').first().waitFor()
  await tag.fill('104 ７２9')
  await look(page, 'xrp-form')
  await press(page, 'Review')
  world.fault('xrp', { on: 'submit', acceptThenDrop: true })
  await confirmReview(page, 'Send 29 XRP')
  await page.getByText('Sent 29 XRP').waitFor()
  expect(await receipt(page, world)).toMatch(/29 XRP.*104729/)
  await press(page, 'Done')

  await openSend(page, 'SUI')
  await recipient(page).fill(`0x${'5a'.repeat(32)}`)
  await press(page, 'Max')
  await photograph(page, 'sui-max')
  await press(page, 'Review')
  await confirmReview(page, 'Send 3.995 SUI')
  await page.getByText('Sent 3.995 SUI').waitFor()
  expect(await receipt(page, world)).toContain('3.995 SUI')
})
