import { expect, test } from 'vitest'

import { confirmReview } from './confirmReview.ts'
import { look } from './look.ts'
import { POWER, visitHome } from './visitHome.ts'
import { reopen } from './withSettings.ts'

const FRIEND = 'bc1qcr8te4kr609gcawutmrza0j4xv80jy8z306fyu'

test('a deposit is spent after a search, once though an answer is lost, and sped up', async () => {
  const { page, world } = await visitHome({
    settings: POWER,
    holds: ({ bitcoinAddress }) => [['bitcoin', bitcoinAddress, '0.0005']],
  })
  const dialog = page.getByRole('dialog')
  const press = (name: string | RegExp) => dialog.getByRole('button', { name }).click()
  const openVault = async () => {
    await page.getByRole('button', { name: 'Trade', exact: true }).first().click()
    await page.getByRole('button', { name: /Bitcoin vault/ }).click()
    // Its keys are made of many hashes, which takes a busy machine long.
    await page.getByText('In your vault').waitFor()
  }
  await openVault()
  await page.getByRole('radio', { name: /Quick/ }).check()
  await look(page, 'vault-receive')
  await page.getByRole('checkbox', { name: /one deposit only/ }).check()
  const address = await page.locator('.z-ticket').innerText()
  await look(page, 'vault-address')
  await world.fund('bitcoin', address, '0.001')
  await press('Refresh')
  await dialog.getByText('0.001 BTC').first().waitFor()
  await look(page, 'vault-deposit')

  await page.getByRole('tab', { name: 'Send' }).click()
  await page.getByLabel('To', { exact: true }).fill(FRIEND)
  await page.getByLabel('Amount', { exact: true }).fill('0.0006')
  await look(page, 'vault-send')
  await press('Review')
  await page.getByText('A search comes first').waitFor()
  await reopen(page)

  await openVault()
  await look(page, 'vault-planned')
  await press('Go on')
  await page.getByRole('checkbox', { name: /keep this page open/ }).check()
  await look(page, 'vault-review')
  await world.mining('bitcoin', false)
  world.fault('bitcoin', { on: /\/api\/tx $/, acceptThenDrop: true })
  await confirmReview(page, 'Search and send 0.0006 BTC')
  await page.getByText('0.0006 BTC is on its way').waitFor()
  await look(page, 'vault-sent')
  await press('Done')

  await look(page, 'vault-sending')
  await press('Speed up')
  await look(page, 'vault-speed')
  await press('See what it costs')
  await look(page, 'vault-speed-review')
  await confirmReview(page, /^Pay .* more/)
  await page.getByText(/It now pays .* more/).waitFor()
  await press('Done')

  await press('Close')
  await page.getByRole('button', { name: 'Wallet', exact: true }).first().click()
  await page
    .getByText(/Waiting/)
    .first()
    .waitFor()

  const broadcasts = world.requests.filter(({ method, url }) => method === 'POST' && url.endsWith('/api/tx'))
  expect(broadcasts[0]?.ended).toBe('dropped')
  const paid = await world.fetch(`/x/bitcoin/api/address/${FRIEND}`)
  expect(await paid.json()).toMatchObject({ mempool_stats: { funded_txo_sum: 60_000, tx_count: 1 } })
})
