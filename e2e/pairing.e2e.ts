import type { Page } from 'playwright-core'
import { expect, onTestFinished, test } from 'vitest'

import { confirmReview } from './confirmReview.ts'
import { acceptTerms, PASSWORD, unlock } from './newWallet.ts'
import { photograph } from './photograph.ts'
import { button } from './press.ts'
import { addAccount, openSettings, ownAddress } from './simpleHome.ts'
import { addPasskeyDevice } from './visit.ts'
import { type Home, visitHome } from './visitHome.ts'

const words = (page: Page) => page.getByText(/^([a-z]+ · ){3}[a-z]+$/).innerText()

const oldDevice = () => visitHome({ with: ['mail'], holds: ({ evmAddress }) => [['monad', evmAddress, '5']] })

/** A second profile in the same world, which shows its pairing code. */
async function newDevice({ context, origin }: Home, { passkey = false } = {}) {
  const profile = await context.browser()?.newContext({
    viewport: { width: 390, height: 844 },
    reducedMotion: 'reduce',
    serviceWorkers: 'block',
    permissions: ['clipboard-read', 'clipboard-write'],
  })
  if (!profile) throw new Error('The browser is gone.')
  onTestFinished(() => profile.close())
  const page = await profile.newPage()
  if (passkey) await addPasskeyDevice(profile, page)
  await page.goto(origin)
  await acceptTerms(page)
  await button(page, 'More ways in').click()
  await button(page, 'Pair a device').click()
  await button(page, 'Copy it as text').click()
  await button(page, 'Copied').waitFor()
  return { page, qr: await page.evaluate(() => navigator.clipboard.readText()) }
}

/** The settings behind it have fields of the same names. */
const sheetOf = (page: Page) => page.getByRole('dialog', { name: 'Pair a new device' })

async function paste(page: Page, qr: string) {
  await page.getByRole('button', { name: /^Pair a new device/ }).click()
  await sheetOf(page).getByLabel('Or paste it').fill(qr)
}

async function send(page: Page, password = PASSWORD) {
  await sheetOf(page).getByLabel('Wallet password', { exact: true }).fill(password)
  await confirmReview(page, 'Yes, send my wallets')
}

async function pairUpToPassword() {
  const old = await oldDevice()
  const { page, qr } = await newDevice(old)
  await openSettings(old.page)
  await paste(old.page, qr)
  await send(old.page)
  await confirmReview(page, 'Yes, they match')
  await button(page, 'Use a password instead').click()
  await page.getByLabel(/^New password/).fill(PASSWORD)
  await page.getByLabel('Repeat it').fill(PASSWORD)
  return { old, page, qr }
}

test('a wallet moves to a second profile, past a damaged code and a wrong password', async () => {
  const old = await oldDevice()
  const { page, qr } = await newDevice(old, { passkey: true })
  await photograph(page, 'pair-waiting')
  await openSettings(old.page)
  await paste(old.page, qr.slice(0, -4))
  await old.page.getByText('That pairing code is damaged.').waitFor()
  await sheetOf(old.page).getByLabel('Or paste it').fill(qr)
  await old.page.getByText(await page.locator('code').innerText()).waitFor()
  await send(old.page, 'not the password')
  await old.page.getByText('That isn’t this wallet’s password.').waitFor()
  await photograph(old.page, 'pair-send')
  await send(old.page)

  expect(await words(page)).toBe(await words(old.page))
  await photograph(page, 'pair-arrived')
  await confirmReview(page, 'Yes, they match')
  await button(page, 'Finish with a passkey').click()
  expect(await ownAddress(page)).toBe(old.account.evmAddress)
})

test('a pairing is finished with a password, which opens the wallet after a reload', async () => {
  const { old, page } = await pairUpToPassword()
  await photograph(page, 'pair-password')
  await button(page, 'Open the wallet').dblclick()
  await button(page, 'Send').first().waitFor()
  await page.reload()
  await unlock(page)
  expect(await ownAddress(page)).toBe(old.account.evmAddress)
})

test('other content that arrives after the yes restores nothing', async () => {
  const { old, page, qr } = await pairUpToPassword()

  await button(old.page, 'Done').click()
  await old.page.keyboard.press('Escape')
  // The active account pays, and only the first has MON.
  await addAccount(old.page)
  await old.page.getByRole('button', { name: /^Settings/ }).click()
  await paste(old.page, qr)
  await send(old.page)
  await words(old.page)
  await page.getByText(/^Two different wallets were sent/).waitFor()
  await button(page, 'Start over').click()
  await page.reload()
  await button(page, 'More ways in').waitFor()
  expect(await page.locator('input[type=password]').count()).toBe(0)
})
