/// <reference lib="dom" />
import { readFile } from 'node:fs/promises'

import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { look } from './look.ts'
import { POWER, visitHome } from './visitHome.ts'

const SECRET = ' vK7#pe2-Ruto!9x '
const CSV = [
  'name,url,username,password',
  'Postbox Mail,https://postbox.example,mara@postbox.example,quiet-lemon-41',
  'Nothing in it,https://void.example,,',
  'Nordrail,https://nordrail.example,mara,harbor-drum-77',
].join('\n')

const panel = (page: Page) => page.getByRole('dialog', { name: 'Kovra', exact: true })
const press = (page: Page, name: string | RegExp) =>
  page.getByRole('dialog').last().getByRole('button', { name, exact: true }).click()
const fill = (page: Page, label: string, text: string) =>
  panel(page).getByLabel(label, { exact: true }).fill(text)
const titles = (page: Page) =>
  page.getByRole('group', { name: 'Your items' }).locator('.z-name').allInnerTexts()
const textFile = (name: string, text: string) => ({ name, mimeType: 'text/plain', buffer: Buffer.from(text) })

async function setUp(page: Page): Promise<string> {
  await press(page, 'Create a vault')
  await look(page, 'kovra-setup')
  await press(page, 'Make my keys')
  // As in a browser without a save dialog: the kit is a plain download.
  await page.evaluate(() => Object.assign(window, { showSaveFilePicker: undefined }))
  const saveKit = async (answer: string) => {
    const [download] = await Promise.all([page.waitForEvent('download'), press(page, 'Save the kit file')])
    await page.getByRole('button', { name: answer }).click()
    return readFile(await download.path(), 'utf8')
  }
  await saveKit('It isn’t there')
  await page.getByText("The kit wasn't saved.").waitFor()
  await page.getByRole('button', { name: 'Finish', disabled: true }).waitFor()
  const kit = await saveKit('I have the file')
  await look(page, 'kovra-kit')
  await press(page, 'Finish')
  await page.getByRole('button', { name: /^Synced/ }).waitFor()
  return kit
}

test('a vault is set up, filled, locked, and recovered in a fresh profile', async () => {
  const first = await visitHome({ with: ['kovra'], settings: POWER })
  const { page, world, context } = first
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await page.getByRole('button', { name: /^Passwords/ }).click()
  await page.getByRole('heading', { name: 'ZELVAR Kovra' }).waitFor()
  await look(page, 'kovra-welcome')
  const kit = await setUp(page)

  await press(page, 'New')
  await fill(page, 'Name', 'Fjord Bank')
  await fill(page, 'Username or email', 'mara.lind')
  await fill(page, 'Password', SECRET)
  await fill(page, 'Websites and apps', 'fjordbank.example')
  await fill(page, 'One-time code (2FA) setup key', 'JBSW Y3DP K5QX E3DE')
  await look(page, 'kovra-editor')
  const revive = world.fault('kovra-relay', { garbage: true, times: 999 })
  await press(page, 'Save')
  await page.getByRole('dialog', { name: 'Pay the network fee yourself?' }).waitFor()
  await look(page, 'kovra-self-pay')
  await press(page, 'Pay the fee myself')
  await page.getByText('The storage address has too little MON').waitFor()
  revive()
  await press(page, 'Save')
  await press(page, 'Copy password')
  await expect.poll(() => page.evaluate(() => navigator.clipboard.readText())).toBe(SECRET)
  await page.getByRole('button', { name: 'https://fjordbank.example' }).waitFor()
  await look(page, 'kovra-item')
  await press(page, 'Edit')
  await fill(page, 'Password', 'new')
  await press(page, 'Save')
  await page.getByText('Earlier versions').click()
  await look(page, 'kovra-earlier')
  await press(page, /Different: Password$/)
  await look(page, 'kovra-version')
  await press(page, 'Bring this version back')
  await page.getByText(/^As it was/).waitFor({ state: 'detached' })

  await press(page, 'Import')
  await page.locator('input[type=file]').setInputFiles(textFile('export.csv', CSV))
  await page.getByText("and 1 rows that can't be imported").waitFor()
  await look(page, 'kovra-import')
  await press(page, 'Import 2 items')
  await page
    .getByRole('button', { name: 'Import 2 items' })
    .or(page.getByRole('progressbar'))
    .waitFor({ state: 'detached' })
  for (const tab of ['Generator', 'Sharing', 'Settings', 'Items']) {
    await press(page, tab)
    await look(page, tab.toLowerCase())
  }
  const all = ['Fjord Bank', 'Nordrail', 'Postbox Mail']
  await expect.poll(() => titles(page)).toEqual(all)
  await fill(page, 'Search items', 'POSTBOX.ex')
  await expect.poll(() => titles(page)).toEqual(['Postbox Mail'])

  await press(page, /^Postbox Mail/)
  await press(page, 'Edit')
  await press(page, 'Show')
  await press(page, 'Lock')
  await page.getByRole('heading', { name: 'Kovra is locked' }).waitFor()
  expect(await page.content()).not.toMatch(/postbox|quiet-lemon/i)
  await look(page, 'kovra-locked')
  // The list comes from the local copy.
  const reconnect = world.fault('monad', { garbage: true, times: 9999 })
  await press(page, 'Unlock')
  await expect.poll(() => titles(page)).toEqual(all)
  reconnect()

  const { page: fresh } = await visitHome({ beside: first, settings: POWER, width: 1280, height: 800 })
  await fresh.getByRole('button', { name: /^Passwords/ }).click()
  await press(fresh, 'Recover with my Recovery Kit')
  await fresh.locator('input[type=file]').setInputFiles(textFile('kit.txt', kit))
  await expect.poll(() => fresh.getByLabel('Recovery Kit', { exact: true }).inputValue()).toBe(kit)
  await press(fresh, 'Recover')
  await fresh.getByText('No vault opened with this Recovery Kit and wallet.').waitFor()
  await fresh.getByRole('radio', { name: /typed in/ }).check()
  await fill(fresh, 'ZELVAR wallet phrase (12 or 24 words)', first.words.join(' '))
  await look(fresh, 'kovra-recover')
  await press(fresh, 'Recover')
  await expect.poll(() => titles(fresh)).toEqual(all)
  await press(fresh, /^Nordrail/)
  await fresh.getByRole('button', { name: 'Hold to show Password' }).hover()
  await fresh.mouse.down()
  await fresh.getByText('harbor-drum-77').waitFor()
  await fresh.mouse.up()

  await press(fresh, 'Close')
  await fresh.getByRole('button', { name: 'Settings', exact: true }).click()
  await fresh.getByRole('button', { name: /^Kovra/ }).waitFor()
  await fresh.locator('#settings-wipe').click()
  await fresh.getByText('Your Kovra passwords leave this device too.').waitFor()
})
