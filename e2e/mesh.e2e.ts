/// <reference lib="dom" />
import type { Page } from 'playwright-core'
import { createPublicClient, http, parseEther } from 'viem'
import { expect, test } from 'vitest'

import { confirmReview } from './confirmReview.ts'
import { fakeMeshRelay } from './fakeMeshRelay.ts'
import { photograph } from './photograph.ts'
import { openFeature, openSettings } from './simpleHome.ts'
import { type Visit, visit } from './visit.ts'
import { type HomeOptions, visitHome } from './visitHome.ts'

const MIRA = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'
const holds: HomeOptions['holds'] = ({ evmAddress }) => [['monad', evmAddress, '50']]

test('a payment made without a network travels as a link, and a stranger without a wallet broadcasts it', async () => {
  const payer = await visitHome({ holds, keepsFiles: true })
  const { page, context } = payer
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await knowsItsMoney(page)
  await expect.poll(() => page.evaluate(() => navigator.serviceWorker.controller?.state)).toBe('activated')
  await context.setOffline(true)

  await reviewPayment(page, '1.5')
  await page.getByText(/Balance and fee are from \d min ago/).waitFor()
  await photograph(page, 'mesh-review')
  await confirmReview(page, 'Sign offline payment')
  await page.getByRole('img', { name: 'QR code of the payment' }).waitFor()
  await photograph(page, 'mesh-queued')
  await page.getByRole('button', { name: 'Copy its link' }).click()
  const copied = () => page.evaluate(() => navigator.clipboard.readText())
  await expect.poll(copied).toContain('/?mesh=')
  const { search } = new URL(await copied())

  const stranger = await visit({ beside: payer, path: `/${search.slice(0, -8)}` })
  await stranger.page.getByText('That code is damaged').waitFor()
  await stranger.page.goto(`${payer.origin}/${search}`)
  await stranger.page.getByText('Passing it to the network now').waitFor()
  expect(stranger.page.url()).not.toContain('mesh')
  await expect.poll(() => miraHas(payer)).toBe(parseEther('1.5'))

  await page.getByRole('button', { name: 'Done' }).click()
  await expect.poll(() => page.getByText('Offline payment', { exact: true }).count()).toBe(2)
  await photograph(page, 'mesh-home')
  await openSettings(page)
  await page.getByRole('button', { name: 'Show its code' }).last().click()
  await page.getByPlaceholder('Or paste its link').fill(`${payer.origin}/${search}`)
  await page.getByRole('button', { name: 'Carry it' }).click()
  await page.getByText('This device has that payment already').waitFor()
  await photograph(page, 'mesh-settings')
  await context.setOffline(false)
  await page.getByRole('button', { name: 'Remove from the list' }).waitFor()
  await page.getByText('It arrived', { exact: true }).waitFor()
  expect(await miraHas(payer)).toBe(parseEther('1.5'))
})

test('over Bluetooth a neighbour carries it, and their word comes back as hearsay', async () => {
  const room = fakeMeshRelay()
  const payer = await visitHome({ holds, before: ({ page }) => room.add(page) })
  const neighbour = await visitHome({ beside: payer, before: ({ page }) => room.add(page) })
  const [own, other] = [room.phoneOf(payer.page), room.phoneOf(neighbour.page)]

  await openSettings(neighbour.page)
  const relay = neighbour.page.getByRole('switch', { name: /^Carry payments/ })
  other.granted = false
  await relay.click()
  await neighbour.page.getByText('ZELVAR may not use Bluetooth').waitFor()
  other.granted = true
  await relay.click()
  await neighbour.page.getByText('Relaying is on.').waitFor()

  const { page } = payer
  await knowsItsMoney(page)
  // A Wi-Fi without internet, so the browser calls itself online. The phone app brings its own files.
  await page.route(/\/(?:x|rpc)\//, (route) => route.abort())
  await reviewPayment(page, '2')
  await confirmReview(page, 'Sign offline payment')
  await page.getByText('Or hold the two phones together').waitFor()
  const handOn = page.getByRole('button', { name: 'Hand it on over Bluetooth' })
  own.enabled = false
  await handOn.click()
  await page.getByText('Bluetooth is off').waitFor()
  own.enabled = true
  await handOn.click()
  await page.getByText('Offering it to phones nearby').waitFor()

  await room.meet()
  await neighbour.page.getByText('Brought to the network: 1').waitFor()
  await room.meet()
  await page.getByText(/^Another device says .* That isn’t checked yet/).waitFor()
  await expect.poll(() => miraHas(payer)).toBe(parseEther('2'))
  await page.getByRole('button', { name: 'Done' }).click()
  await expect.poll(() => own.tag).toBeUndefined()

  await room.turnBluetoothOff(other)
  await neighbour.page.getByText('Bluetooth is off').waitFor()
  await photograph(neighbour.page, 'mesh-relay')

  // The payment still travels, so the link is up until the wallet is removed.
  expect(own.running).toBe(true)
  await openSettings(page)
  const remove = page.getByRole('button', { name: 'Remove from this device' })
  await remove.click()
  await page.getByLabel('Type WIPE to go on').fill('WIPE')
  await remove.click()
  await page.getByRole('heading', { name: 'Your own wallet for digital money' }).waitFor()
  await expect.poll(() => own.running).toBe(false)
})

async function reviewPayment(page: Page, amount: string): Promise<void> {
  await openFeature(page, 'Send')
  await page.getByRole('dialog', { name: 'Send what?' }).getByRole('button', { name: /^MON/ }).click()
  await page.getByLabel('To', { exact: true }).fill(MIRA)
  await page.getByLabel('Amount in MON').fill(amount)
  await page.getByRole('button', { name: 'Review' }).click()
}

const miraHas = ({ origin }: Visit) =>
  createPublicClient({ transport: http(`${origin}/x/monad-1`) }).getBalance({ address: MIRA })

/** The holding is on home, and the snapshot, which no screen shows, is stored. */
async function knowsItsMoney(page: Page): Promise<void> {
  await page
    .getByRole('button', { name: /^Monad|^MON/ })
    .first()
    .waitFor()
  const count = () =>
    new Promise<number>((resolve) => {
      const opening = indexedDB.open('zelvar')
      opening.onsuccess = () => {
        const found = opening.result.transaction('kv').objectStore('kv').count('zelvar-mesh-snapshots')
        found.onsuccess = () => resolve(found.result)
        opening.result.close()
      }
    })
  await expect.poll(() => page.evaluate(count)).toBe(1)
}
