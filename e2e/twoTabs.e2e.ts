import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { watchDrawnText } from './drawnText.ts'
import { keptTexts } from './keptTexts.ts'
import { acceptTerms, PASSWORD, unlock, walkToPassword } from './newWallet.ts'
import { button } from './press.ts'
import { ownAddress } from './simpleHome.ts'
import { visit } from './visit.ts'
import { visitHome } from './visitHome.ts'
import { reopen } from './withSettings.ts'

/** Two tabs of one browser in which a person, or two of them, do things at the same moment. */

test('a wallet made in both tabs is one wallet in both', async () => {
  const { page, tab } = await visit()
  await acceptTerms(page)
  const tabs = [page, await tab()]
  for (const one of tabs) {
    await watchDrawnText(one)
    await walkToPassword(one)
  }
  await Promise.all(tabs.map((one) => button(one, 'Create the wallet').click()))

  const opened = await Promise.all(tabs.map(homeOrLock))
  expect(opened.toSorted()).toEqual(['home', 'lock'])
  const slower = tabs[opened.indexOf('lock')] ?? page
  await unlock(slower)
  const [one, other] = await Promise.all(tabs.map(ownAddress))
  expect(one).toBe(other)
  await reopen(page)
  expect(await ownAddress(page)).toBe(one)
})

test('what each tab adds to the wallet stays', async () => {
  const { page, tab } = await visitHome({ settings: { layout: { id: 'classic' } } })
  const other = await tab()
  await unlock(other)

  await openAccounts(page)
  await openAccounts(other)
  await button(page, 'Import a key').click()
  await page.getByLabel('Private key').fill('4c'.repeat(32))
  await Promise.all([
    page.getByRole('button', { name: 'Import', exact: true }).click(),
    button(other, 'Add an account').click(),
  ])
  await other.getByRole('dialog').getByRole('button', { name: 'Account 2' }).waitFor()
  await expect.poll(() => page.getByRole('dialog').count()).toBe(0)

  await reopen(page)
  await openAccounts(page)
  for (const name of ['Account 1', 'Account 2', 'Imported 1'])
    await page.getByRole('dialog').getByRole('button', { name }).waitFor()
})

test('a wallet that one tab removes while the other unlocks it is gone in both', async () => {
  const { page, tab } = await visitHome()
  const other = await tab()
  await other.getByLabel('Password').fill(PASSWORD)
  await page.reload()
  await button(page, 'Forgot your password?').click()
  await page.getByRole('checkbox').check()

  await button(other, 'Unlock').click()
  await button(page, 'Remove from this device').click()
  for (const one of [page, other]) {
    // Removing a wallet forgets everything, also that somebody agreed.
    await button(one, 'Continue').waitFor()
    await one.reload()
    await one.getByRole('checkbox').waitFor()
  }
  // The next start deletes the note of the removal, behind the terms.
  await expect.poll(() => keptTexts(page)).toEqual({})
})

async function homeOrLock(page: Page): Promise<'home' | 'lock'> {
  const home = button(page, 'Send').first()
  await home.or(button(page, 'Unlock')).waitFor()
  return (await home.isVisible()) ? 'home' : 'lock'
}

async function openAccounts(page: Page): Promise<void> {
  await page.getByRole('button', { name: /, change$/ }).click()
}
