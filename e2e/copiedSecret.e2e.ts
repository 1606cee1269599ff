import { expect, test } from 'vitest'

import { makeNewWallet, PASSWORD } from './newWallet.ts'
import { openSettings } from './simpleHome.ts'
import { visit } from './visit.ts'

interface Shell {
  copied: { plugin: string; method: string; text: string; clearAfterMs: number }[]
}

test('in the Android app a copied phrase goes to the clipboard that forgets it', async () => {
  const { page, context } = await visit()
  await context.addInitScript(() => {
    const copied: Shell['copied'] = []
    const nativePromise = async (plugin: string, method: string, options: object) => {
      if (plugin === 'SecureClipboard') copied.push({ plugin, method, ...options } as Shell['copied'][0])
    }
    const Capacitor = {
      isNativePlatform: () => true,
      getPlatform: () => 'android',
      nativePromise,
      nativeCallback: () => '1',
    }
    Object.assign(window, { copied, Capacitor })
  })
  await page.reload()
  const words = await makeNewWallet(page)
  await openSettings(page)
  await page.getByRole('button', { name: 'Recovery phrase' }).click()
  await page.getByLabel('Wallet password').fill(PASSWORD)
  await page.getByRole('button', { name: 'Show the words' }).click()
  await page.getByRole('button', { name: 'Copy' }).click()
  // The button says so only for a moment.
  await expect
    .poll(() => page.evaluate(() => (window as unknown as Shell).copied))
    .toEqual([{ plugin: 'SecureClipboard', method: 'copy', text: words.join(' '), clearAfterMs: 60_000 }])
})
