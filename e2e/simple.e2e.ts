import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { PASSWORD } from './newWallet.ts'
import { passTime } from './passTime.ts'
import { openHolding } from './simpleHome.ts'
import { visitHome } from './visitHome.ts'
import { reopen } from './withSettings.ts'

test('a new person gets money in, sees it arrive by itself, and can send it on', async () => {
  const { page, world } = await visitHome({ before: ({ world }) => world.price('MON', 2) })
  await page.getByRole('heading', { name: 'Nothing here yet' }).waitFor()
  // Even who wants to send is led to money first.
  await page.getByRole('button', { name: 'Send', exact: true }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Add money' }).click()
  await page.getByRole('button', { name: 'An exchange or wallet' }).click()
  await page.getByRole('img', { name: /^QR code/ }).waitFor()
  const address = (await page.getByText(/^0x[0-9a-fA-F]{40}$/).innerText()).trim()
  await page.getByRole('button', { name: 'Close' }).click()

  await world.fund('monad', address, '25')
  await expect.poll(() => total(page)).toBe('$50.00')
  expect(await page.getByText('Nothing here yet').count()).toBe(0)

  await openHolding(page, 'Monad MON')
  await page.getByRole('dialog').getByText('25 MON', { exact: true }).waitFor()
  await page.getByRole('dialog').getByRole('button', { name: 'Send' }).click()
  await page.locator('.panel').getByLabel('Amount in MON').waitFor()
  await page.goBack()
  await expect.poll(() => page.locator('.panel').count()).toBe(0)
  await expect.poll(() => historyState(page)).toBe(null)
})

test('a sheet closes in every way, once, and what it leads to opens after it', async () => {
  const { page } = await visitHome({ motion: true })
  const length = await page.evaluate(() => history.length)
  const sheet = page.locator('.simple-sheet')
  const open = async () => {
    await page.getByRole('button', { name: 'Add', exact: true }).click()
    await sheet.getByRole('heading', { name: 'Add money' }).waitFor()
    await expect.poll(() => historyState(page)).toEqual({ simpleSheet: 'add' })
  }
  const gone = async (way: string) => {
    await expect.poll(() => sheet.count(), { message: way }).toBe(0)
    await expect.poll(() => historyState(page), { message: way }).toBe(null)
  }
  await open()
  await page.goBack()
  await gone('going back')
  await open()
  await page.keyboard.press('Escape')
  await gone('Escape')
  await open()
  // At once it would be half of a double tap.
  await page.waitForTimeout(500)
  await page.mouse.click(195, 20)
  await gone('a press beside it')
  await open()
  // Two taps are one: a second step back would leave the wallet.
  await sheet.getByRole('button', { name: 'A friend' }).dblclick()
  await sheet.getByRole('heading', { name: 'Your address' }).waitFor()
  await expect.poll(() => historyState(page)).toEqual({ simpleSheet: 'mycard' })
  await sheet.getByRole('button', { name: 'Show as a QR code' }).click()
  await page
    .locator('.panel')
    .getByRole('img', { name: /^QR code/ })
    .waitFor()
  expect(await sheet.count()).toBe(0)
  await expect.poll(() => historyState(page)).toEqual({ zelvarPanel: 'receive' })
  await page.goBack()
  await expect.poll(() => page.locator('.panel').count()).toBe(0)
  expect(await page.evaluate(() => history.length)).toBe(length + 1)

  // A reload closes the sheet. Its entry must not be taken for that of the next one.
  await open()
  await reopen(page)
  await open()
  await page.keyboard.press('Escape')
  await gone('Escape after a reload')
})

test('a network that doesn’t answer is not an empty wallet', async () => {
  let mend = () => {}
  const { page } = await visitHome({
    before: ({ page, world }) => {
      mend = world.fault('monad', { silent: true, times: Infinity })
      return page.clock.install()
    },
  })
  await passTime(page, 'Monad doesn’t answer')
  await expect.poll(() => total(page)).toBe('—')
  expect(await page.getByText('Nothing here yet').count()).toBe(0)
  // Nor is there nothing to send.
  await page.getByRole('button', { name: 'Send', exact: true }).click()
  await page.getByRole('dialog').getByRole('heading', { name: 'Monad doesn’t answer' }).waitFor()
  await page.keyboard.press('Escape')
  mend()
  await passTime(page, 'Nothing here yet')
})

test('who hides sums finds them hidden the next time', async () => {
  const { page } = await visitHome({
    holds: ({ evmAddress }) => [['monad', evmAddress, '25']],
    before: ({ world }) => world.price('MON', 2),
  })
  await expect.poll(() => total(page)).toBe('$50.00')
  await page.getByRole('button', { name: 'Hide' }).click()
  await expect.poll(() => total(page)).toBe('░▒▓░▒▓▒░')
  await page.locator('.z-row__b.z-hidden').first().waitFor()
  await reopen(page)
  await expect.poll(() => total(page)).toBe('░▒▓░▒▓▒░')
  await page.getByRole('button', { name: 'Show' }).click()
  await expect.poll(() => total(page)).toBe('$50.00')
  await expect.poll(() => page.locator('.z-hidden').count()).toBe(0)
})

const total = (page: Page) => page.locator('.z-total').first().innerText()

function historyState(page: Page): Promise<unknown> {
  return page.evaluate(() => history.state as unknown)
}

test('the sheet about the person saves a backup, changes accounts and leads to the other shell', async () => {
  const { page } = await visitHome()
  // A browser without a dialog for saving downloads the file.
  await page.evaluate(() => Reflect.deleteProperty(window, 'showSaveFilePicker'))
  const sheet = page.locator('.simple-sheet')
  await page.getByRole('button', { name: /^Save a backup/ }).click()
  await sheet.getByText('Two safety steps are left').waitFor()
  await sheet.getByLabel('Wallet password').fill(PASSWORD)
  const download = page.waitForEvent('download')
  await sheet.getByRole('button', { name: 'Continue' }).click()
  await download
  await sheet.getByText('One safety step is left').waitFor()

  await sheet.getByRole('button', { name: /Account 1/ }).click()
  const accounts = page.getByRole('dialog', { name: 'Accounts' })
  await accounts.getByRole('button', { name: 'Add an account' }).click()
  await accounts.getByRole('button', { name: /^Account 2/ }).waitFor()
  await page.keyboard.press('Escape')
  await sheet.getByText('Account 2, on this device only.').waitFor()

  await sheet.getByRole('button', { name: 'SOL', exact: true }).click()
  await sheet.getByRole('heading', { name: 'Home base: Solana · SOL' }).waitFor()
  await page.keyboard.press('Escape')
  await expect.poll(() => sheet.count()).toBe(0)
  expect(await page.getByRole('button', { name: /^Save a backup/ }).count()).toBe(0)

  await page.getByRole('button', { name: 'You', exact: true }).click()
  // The second half falls beside the sheet, which is smaller by then.
  await sheet.getByRole('button', { name: /^Recovery phrase/ }).dblclick()
  await sheet.getByRole('heading', { name: 'Settings' }).waitFor()
  await sheet.getByRole('button', { name: 'Back', exact: true }).click()
  await sheet.getByRole('button', { name: /^Passkey unlock/ }).click()
  const passkey = sheet.getByRole('switch', { name: 'Unlock with a passkey' })
  await expect.poll(async () => (await passkey.boundingBox())?.y).toBeLessThan(844)
  await sheet.getByRole('button', { name: 'Back', exact: true }).click()
  await sheet.getByRole('button', { name: /^Layout/ }).click()
  await sheet.getByRole('button', { name: /^Simple, large/ }).click()
  await expect.poll(() => page.evaluate(() => document.documentElement.dataset['textScale'])).toBe('1.3')
  await sheet.getByRole('button', { name: /^Classic/ }).click()
  await page.getByRole('button', { name: /^Lock/ }).waitFor()
  expect(await sheet.count()).toBe(0)
  await expect.poll(() => historyState(page)).toBe(null)
})
