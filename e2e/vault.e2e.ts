/// <reference lib="dom" />
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { deriveEvmKey } from '#keyring/core/deriveEvmKey.ts'
import { phraseSeed } from '#keyring/worker/phraseSeed.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'

import { confirmReview } from './confirmReview.ts'
import { asText, keptTexts } from './keptTexts.ts'
import { acceptTerms, makeNewWallet, PASSWORD } from './newWallet.ts'
import { button } from './press.ts'
import { openSettings, ownAddress } from './simpleHome.ts'
import { addPasskeyDevice, visit } from './visit.ts'
import { reload, reopen, withSettings } from './withSettings.ts'

const PHRASE = 'legal winner thank year wave sausage worth useful legal winner thank yellow'
const FRIEND = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'

test('no phrase, key or password comes back from the worker, is kept, or is written anywhere', async () => {
  const { page, context, world } = await visit()
  const heard: string[] = []
  context.on('console', (message) => heard.push(message.text()))
  await context.exposeFunction('hear', (said: unknown) => void heard.push(asText(said)))
  await context.addInitScript(listenToWorkers)
  await page.reload()
  await page.evaluate(() => localStorage.setItem('zelvar-session-persist', '1'))
  await startWallet(page, PHRASE)
  await button(page, 'Restore the wallet').click()
  await isHome(page)
  const address = await ownAddress(page)
  await world.fund('monad', address, '5')

  // The password that the tab keeps for a reload lies sealed.
  await reload(page)
  await pay(page)
  await page.getByText('1 MON reached').waitFor()
  const kept = await keptTexts(page)
  expect(kept).toHaveProperty('zelvar-unlock-session')

  const seed = await phraseSeed(PHRASE)
  const { privateKey } = deriveEvmKey(seed, 0)
  const everything = [...heard, ...Object.values(kept), await page.content()].join('\n').toLowerCase()
  expect(heard.join()).toContain(address)
  for (const secret of [PASSWORD, 'legal winner', 'legal","winner', bytesToHex(seed), bytesToHex(privateKey)])
    expect(everything.includes(secret), secret).toBe(false)
})

test('who asked for it confirms what is signed, and nobody else can', async () => {
  const { page, context, world } = await visit()
  const becomeStranger = await addPasskeyDevice(context, page)
  await makeNewWallet(page)
  await world.fund('monad', await ownAddress(page), '5')
  await openSettings(page)
  await page.getByRole('switch', { name: 'Unlock with a passkey' }).click()
  const asked = page.locator('.z-inset')
  await asked.getByLabel('Wallet password').fill(PASSWORD)
  await asked.getByRole('button', { name: 'Turn on' }).click()
  const ask = page.getByRole('switch', { name: 'Require your passkey to sign' })
  await ask.click()
  await expect.poll(() => ask.getAttribute('aria-checked')).toBe('true')

  await reopen(page)
  await pay(page)
  await page.getByText('1 MON reached').waitFor()
  await reopen(page)
  await becomeStranger()
  await pay(page)
  await page.getByText('so nothing was signed').waitFor()

  // Nor does the stranger get rid of the check, by either switch. The password does.
  await reopen(page)
  await openSettings(page)
  for (const toggle of [page.getByRole('switch', { name: 'Unlock with a passkey' }), ask]) {
    await toggle.click()
    await asked.getByLabel('Wallet password').fill('not the password')
    await asked.getByRole('button', { name: 'Turn off' }).click()
    await page.getByText('That password doesn’t open this wallet.').waitFor()
    await expect.poll(() => ask.getAttribute('aria-checked')).toBe('true')
  }
  await asked.getByLabel('Wallet password').fill(PASSWORD)
  await asked.getByRole('button', { name: 'Turn off' }).click()
  await expect.poll(() => ask.getAttribute('aria-checked')).toBe('false')
})

test('a worker that dies says so, counts as no wrong password, and a reload brings the wallet back', async () => {
  const { page, context } = await visit()
  await context.addInitScript(() => {
    window.Worker = class extends Worker {
      // As it is asked to unlock, or it may have done so before it dies.
      override postMessage(message: { method?: string }): void {
        super.postMessage(message)
        if (message.method !== 'unlock' || !('dies' in window)) return
        this.terminate()
        setTimeout(() => this.dispatchEvent(new ErrorEvent('error', { message: 'out of memory' })))
      }
    }
  })
  await makeNewWallet(page)
  const address = await ownAddress(page)
  await withSettings(page, { panicAfterFails: 1 })
  await page.reload()

  await page.getByLabel('Password').fill(PASSWORD)
  await page.evaluate(() => Object.assign(window, { dies: true }))
  await button(page, 'Unlock').click()
  await page.getByText('The part of ZELVAR that signs has stopped. Nothing was sent.').waitFor()
  await reopen(page)
  expect(await ownAddress(page)).toBe(address)
})

test('a full device says so, and neither loses the wallet nor half adds to it', async () => {
  const { page } = await visit()
  await startWallet(page, PHRASE)
  await fillDevice(page, true)
  await button(page, 'Restore the wallet').click()
  await page.getByText('This device has no room left.').waitFor()
  await fillDevice(page, false)
  await button(page, 'Restore the wallet').click()
  await isHome(page)

  await withSettings(page, { layout: { id: 'classic' } })
  await page.getByRole('button', { name: /, change$/ }).click()
  await fillDevice(page, true)
  await button(page, 'Import a key').click()
  await page.getByLabel('Private key').fill('4c'.repeat(32))
  await button(page, 'Import').click()
  await page.getByText('This device has no room left.').waitFor()
  await reopen(page)
  await page.getByRole('button', { name: /, change$/ }).click()
  await page.getByRole('dialog').getByText('Account 1').waitFor()
  expect(await page.getByRole('dialog').getByText('Imported').count()).toBe(0)
})

const isHome = (page: Page) => button(page, 'Send').first().waitFor()

async function startWallet(page: Page, phrase: string): Promise<void> {
  await acceptTerms(page)
  await button(page, 'I have a phrase').click()
  await page.getByLabel('Recovery phrase').fill(phrase)
  await button(page, 'Continue').click()
  await page.getByLabel(/^Password/).fill(PASSWORD)
  await page.getByLabel('The same again').fill(PASSWORD)
}

/** The browser has no switch for this: the key ring's writes fail as they do on a full disk. */
async function fillDevice(page: Page, isFull: boolean): Promise<void> {
  await page.workers()[0]?.evaluate((full) => {
    const error = new DOMException('', 'QuotaExceededError')
    for (const name of ['add', 'put'] as const) {
      const store = IDBObjectStore.prototype as unknown as Record<string, unknown>
      const write = (store[`real ${name}`] ??= store[name]) as (...args: unknown[]) => unknown
      store[name] = !full
        ? write
        : function (this: IDBObjectStore, ...args: unknown[]) {
            const request = write.apply(this, args)
            Object.defineProperty(this.transaction, 'error', { value: error })
            this.transaction.abort()
            return request
          }
    }
  }, isFull)
}

/** Up to the moment when something is signed. */
async function pay(page: Page): Promise<void> {
  await isHome(page)
  await page.getByRole('button', { name: /^Monad MON/ }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Send', exact: true }).click()
  await page.getByLabel('To', { exact: true }).fill(FRIEND)
  await page.getByLabel('Amount in MON').fill('1')
  await button(page, 'Review').click()
  await confirmReview(page, 'Send 1 MON')
}

/** Runs in the page before anything else: whatever a worker says is also told to the test. */
function listenToWorkers(): void {
  window.Worker = class extends Worker {
    constructor(address: string | URL, options?: WorkerOptions) {
      super(address, options)
      this.addEventListener('message', ({ data }) =>
        (window as unknown as { hear: (said: unknown) => void }).hear(data),
      )
    }
  }
}
