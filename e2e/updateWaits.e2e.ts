/// <reference lib="dom" />
import { randomBytes } from '@noble/hashes/utils.js'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { newRecoveryPhrase } from '#keyring/core/recoveryPhrase.ts'
import { sealVault } from '#keyring/core/vault.ts'
import { newVault } from '#keyring/core/vaultChanges.ts'

import { accountOf } from './accountOf.ts'
import { keptRecords } from './keptTexts.ts'
import { acceptTerms, PASSWORD } from './newWallet.ts'
import { button } from './press.ts'
import { openSettings, ownAddress } from './simpleHome.ts'
import { visitHome } from './visitHome.ts'

test('a new version that waits lets a replacement and a removal end first', async () => {
  const { page } = await visitHome({ settings: { autoLockMinutes: 60 } })
  await announceVersion(page)
  const phrase = newRecoveryPhrase(12, randomBytes)
  const seed = { id: 'w2', name: 'Wallet 1', mnemonic: phrase, accountIndices: [0] }
  const vault = await sealVault(PASSWORD, newVault(seed, 0), randomBytes, { mMiB: 8, t: 1, p: 1 })
  const file = {
    name: 'backup.json',
    mimeType: 'application/json',
    buffer: Buffer.from(JSON.stringify(vault)),
  }

  await openSettings(page)
  await button(page, 'Restore a backup').click()
  await page.locator('input[type=file]').setInputFiles(file)
  await page.getByLabel('Password of the file').fill(PASSWORD)
  await button(page, 'Open the file').click()
  await page.getByLabel('Type WIPE to go on').fill('WIPE')
  await button(page, 'Replace this wallet').click()
  await acceptTerms(page)
  expect(await ownAddress(page)).toBe((await accountOf(phrase.split(' '))).evmAddress)
  expect(await page.evaluate(() => document.documentElement.dataset['heard'])).toBe('1')
  expect(await keptRecords(page)).not.toHaveProperty('zelvar-settings.autoLockMinutes', 60)

  await openSettings(page)
  await button(page, 'Remove from this device').click()
  await page.getByLabel('Type WIPE to go on').fill('WIPE')
  await button(page, 'Remove from this device').click()
  // The new version takes over at some moment now, and begins as on an empty device.
  await page.locator('html:not([data-heard])').waitFor()
  await page.getByRole('heading', { name: 'Your own wallet for digital money' }).waitFor()
  expect(await keptRecords(page)).not.toHaveProperty('vault')
})

/** A second service worker has taken over. The page that heard of it carries a mark, which a reload takes away. */
async function announceVersion(page: Page): Promise<void> {
  await page.evaluate(() => {
    document.documentElement.dataset['heard'] = '1'
    for (let worker = 0; worker < 2; worker++)
      navigator.serviceWorker.dispatchEvent(new Event('controllerchange'))
  })
}
