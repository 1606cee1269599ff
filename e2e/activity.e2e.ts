/// <reference lib="dom" />
import { readFile } from 'node:fs/promises'

import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { FAUCET } from '#world/evm/places.ts'

import { confirmReview } from './confirmReview.ts'
import { fundedRow } from './fundedRow.ts'
import { POWER, visitHome } from './visitHome.ts'
import { withSettings } from './withSettings.ts'

const FRIEND = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'

test('money that came and went is in the activity and in its export', async () => {
  const { page } = await visitHome({
    holds: ({ evmAddress }) => [['ethereum', evmAddress, '2']],
    settings: POWER,
  })
  await page.getByRole('button', { name: /^Received from 0xfA0c…fA0C Ethereum .* \+2 ETH$/ }).waitFor()

  await pay(page, '0.5')
  const sent = page.getByRole('button', { name: /^Sent to 0x71C7…976F Ethereum .* −0.5 ETH/ })
  await sent.waitFor()

  await page.getByRole('button', { name: 'See all' }).click()
  await page.getByText('2 transactions', { exact: true }).waitFor()
  const [header, ...lines] = await exported(page)
  expect(header).toMatch(/^\uFEFFdate,type,chain,asset,amount,counterparty,name,hash,fee,status,sent,/)
  expect(lines.map((line) => line.split(',').slice(1, 6).join())).toEqual([
    `sent,Ethereum,ETH,0.5,${FRIEND}`,
    `received,Ethereum,ETH,2,${FAUCET}`,
  ])
  expect(lines[0]).toMatch(/,0x[0-9a-f]{64},0\.0\d+ ETH,confirmed,0\.5,ETH,,,0\.0\d+,ETH,,,account$/)

  await page.getByLabel('Name, address or coin').fill('0x71c7656')
  await page.getByText('1 transaction', { exact: true }).waitFor()
  expect(await exported(page)).toHaveLength(2)
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /^Sent to/ })
    .click()
  await page.getByRole('dialog', { name: 'Transaction' }).getByText(FRIEND).waitFor()
  await page.keyboard.press('Escape')
  await page.goBack()
  await page.getByRole('button', { name: 'See all' }).waitFor()
})

test('a payment that nobody confirms is on its way, never failed', async () => {
  const { page, world } = await visitHome({
    holds: ({ evmAddress }) => [['ethereum', evmAddress, '2']],
    settings: POWER,
  })
  await page.getByRole('button', { name: /^Received/ }).waitFor()
  await world.mining('ethereum', false)
  await startPaying(page, '0.25')
  await expect
    .poll(() => world.requests.some(({ calls }) => JSON.stringify(calls).includes('sendRaw')))
    .toBe(true)
  await withSettings(page, {})
  const row = page.getByRole('button', { name: /^Sent to .* On its way .* −0.25 ETH/ })
  await row.waitFor()
  await world.mining('ethereum', true)
})

async function startPaying(page: Page, amount: string): Promise<void> {
  await fundedRow(page, 'ETH').click()
  await page.getByRole('dialog').getByRole('button', { name: 'Send', exact: true }).click()
  await page.getByLabel('To', { exact: true }).fill(FRIEND)
  await page.getByLabel('Amount in ETH').fill(amount)
  await page.getByRole('button', { name: 'Review' }).click()
  await confirmReview(page, `Send ${amount} ETH`)
}

async function pay(page: Page, amount: string): Promise<void> {
  await startPaying(page, amount)
  await page.getByText(`${amount} ETH reached`).waitFor()
  await page.getByRole('button', { name: 'Done' }).click()
}

async function exported(page: Page): Promise<string[]> {
  // A download can be read here, and the browser's own dialog can't.
  await page.evaluate(() => Reflect.deleteProperty(window, 'showSaveFilePicker'))
  const [file] = await Promise.all([
    page.waitForEvent('download'),
    page.getByRole('button', { name: 'Save as CSV' }).click(),
  ])
  expect(file.suggestedFilename()).toMatch(/^zelvar-activity-\d{4}-\d\d-\d\d\.csv$/)
  return (await readFile(await file.path(), 'utf8')).trimEnd().split('\r\n')
}
