import { cpSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

import type { Page } from 'playwright-core'
import { expect, onTestFinished, test } from 'vitest'

import { unlock, walkToNewWallet } from './newWallet.ts'
import { openSettings, ownAddress } from './simpleHome.ts'
import { visit } from './visit.ts'
import { POWER, visitHome } from './visitHome.ts'
import { reopen, withSettings } from './withSettings.ts'

const home = (page: Page) => page.getByRole('button', { name: 'Send' }).first().waitFor()

/** The service worker has the files and answers this page. */
const isKept = (page: Page) => page.evaluate(() => navigator.serviceWorker.controller?.state === 'activated')

test('after the first visit a wallet is made and opened without any network, and so are passwords', async () => {
  const { page, context, world } = await visit({ keepsFiles: true })
  await expect.poll(() => isKept(page)).toBe(true)
  await context.setOffline(true)
  // The service worker doesn't go offline with its page.
  world.close()
  await page.reload()
  await walkToNewWallet(page)
  await reopen(page)
  await home(page)
  await ownAddress(page)
  await openSettings(page)
  await withSettings(page, POWER)
  await page.getByRole('button', { name: 'Receive', exact: true }).first().click()
  await page.getByRole('img', { name: /^QR code/ }).waitFor()
  await page.keyboard.press('Escape')
  await page.getByRole('button', { name: /^Passwords/ }).click()
  await page.getByRole('button', { name: 'Create a vault' }).waitFor()
  await page.goto(`${new URL(page.url()).origin}/terms#ko`)
  await page.getByRole('heading', { name: '이용 약관' }).waitFor()
})

test('a new version waits until the wallet is closed, and leaves a downloaded model and the caches of others alone', async () => {
  const appFolder = mkdtempSync(join(tmpdir(), 'zelvar-versions-'))
  onTestFinished(() => rmSync(appFolder, { recursive: true, force: true }))
  cpSync(process.env['APP_FOLDER'] ?? 'dist/local', appFolder, { recursive: true })

  const { page, world } = await visit({ appFolder, keepsFiles: true, with: ['models'] })
  await expect.poll(() => isKept(page)).toBe(true)
  await walkToNewWallet(page)
  await loadModel(page)
  await page.getByRole('button', { name: 'Close', exact: true }).click()
  // From here on, a second download would fail its checksum.
  world.feature('models').tamper(true)
  await page.evaluate(async () => {
    await (await caches.open('models')).put('/weights', new Response('heavy'))
  })

  edit(join(appFolder, 'index.html'), '<title>ZELVAR', '<title>ZELVAR, newer')
  edit(join(appFolder, 'sw.js'), /id:`\w+`/, 'id:`newer`')
  await expect.poll(() => updateTo(page, 'newer'), { interval: 1_000 }).toBe(true)
  expect(await page.title()).toBe('ZELVAR')
  await home(page)

  await page.getByRole('button', { name: 'You', exact: true }).click()
  await page.getByRole('button', { name: /^Lock/ }).click()
  await expect.poll(() => page.title()).toBe('ZELVAR, newer')
  await page.getByLabel('Password').waitFor()
  expect(await page.evaluate(async () => (await caches.match('/weights'))?.text())).toBe('heavy')
  await unlock(page)
  await loadModel(page)
})

async function loadModel(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Ask', exact: true }).click()
  await page.getByRole('radio', { name: /^DUSKEL/ }).check()
  await page.getByRole('button', { name: 'Start DUSKEL' }).click()
  // A real model is compiled, on one thread.
  await page.getByRole('textbox', { name: 'Ask the agent' }).waitFor()
}

/** One step towards a version. True once it has all its files, and answers instead of the one before. */
async function updateTo(page: Page, version: string): Promise<boolean> {
  const state = await page.evaluate(async (name) => {
    const registration = await navigator.serviceWorker.ready
    const { installing, waiting, active } = registration
    if (waiting) return 'waiting'
    if (installing || active?.state !== 'activated') return 'busy'
    if ((await caches.keys()).includes(name)) return 'there'
    await registration.update()
    return 'busy'
  }, `zelvar-app:${version}`)
  if (state === 'waiting') {
    // A request that meets the old worker as it stops starts it again, and Chromium then lets it run for minutes.
    const devtools = await page.context().newCDPSession(page)
    await devtools.send('ServiceWorker.enable')
    await devtools.send('ServiceWorker.stopAllWorkers')
    await devtools.detach()
  }
  return state === 'there'
}

function edit(file: string, from: string | RegExp, to: string): void {
  const text = readFileSync(file, 'utf8')
  const edited = text.replace(from, to)
  expect(edited).not.toBe(text)
  writeFileSync(file, edited)
}

test('a screen that was never opened waits for a connection, and then opens by itself', async () => {
  const { page, context } = await visitHome({ settings: POWER })
  await context.setOffline(true)
  await page.getByRole('button', { name: /^Passwords/ }).click()
  await page.getByRole('dialog', { name: 'No connection' }).waitFor()
  await context.setOffline(false)
  await page.getByRole('button', { name: 'Create a vault' }).waitFor()
  expect(await page.getByText('has been updated').count()).toBe(0)
})
