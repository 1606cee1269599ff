import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { walkToNewWallet, PASSWORD } from './newWallet.ts'
import { button } from './press.ts'
import { removeWallet } from './removeWallet.ts'
import { openSettings, ownAddress } from './simpleHome.ts'
import { visit } from './visit.ts'

const home = (page: Page) => page.getByRole('button', { name: 'Send' }).first().waitFor()

test('a wallet with a password is put on Monad and comes back with a passkey and a restore password', async () => {
  const { page } = await visit({ passkey: true })
  await walkToNewWallet(page)
  const address = await ownAddress(page)
  await openSettings(page)
  const backup = page.locator('section').filter({ has: page.getByRole('heading', { name: /on any device/ }) })
  await backup.getByRole('button', { name: 'Turn on' }).click()
  await page.getByRole('checkbox', { name: /restore password/ }).check()
  await page.getByLabel(/^New restore password/).fill('orbit 12')
  await page.getByLabel('Repeat it').fill('orbit 12')
  await backup.getByLabel('Wallet password').fill('not this one')
  await backup.getByRole('button', { name: 'Turn on' }).click()
  const wrong = page.getByText('That password doesn’t open this wallet.')
  await wrong.waitFor()
  await backup.getByLabel('Wallet password').clear()
  await expect.poll(() => wrong.isVisible()).toBe(true)
  await backup.getByLabel('Wallet password').fill(PASSWORD)
  await backup.getByRole('button', { name: 'Turn on' }).click()
  await page.getByText('On any device, this wallet now opens').waitFor()
  await page.getByText('Everything is in it').waitFor()

  await removeWallet(page)
  await button(page, 'Sign in with a passkey').click()
  const restore = page.getByLabel('Restore password')
  // On a new device a password manager may know it.
  await expect.poll(() => restore.getAttribute('autocomplete')).toBe('current-password')
  await restore.fill('orbit 13')
  await button(page, 'Open the wallet').click()
  await page.getByText('That restore password doesn’t open the backup.').waitFor()
  // This wallet wasn't made from the passkey, so it only comes back with the backup.
  await button(page, 'Open without it').click()
  await page.getByText('This wallet has never been used').waitFor()
  await button(page, 'Cancel').click()
  await button(page, 'Sign in with a passkey').click()
  await restore.fill('orbit 12')
  await button(page, 'Open the wallet').click()
  await home(page)
  expect(await ownAddress(page)).toBe(address)
})
