/// <reference lib="dom" />
import { writeFileSync } from 'node:fs'

import type { Page } from 'playwright-core'

/** Into public/guide, with GUIDE_PICTURES=1 and the guide's journey; otherwise it does nothing. They ship with the app. */
export async function takeGuidePictures(page: Page): Promise<void> {
  if (!process.env['GUIDE_PICTURES']) return
  const devtools = await page.context().newCDPSession(page)
  const press = (name: string) => page.getByRole('button', { name, exact: true }).first().click()
  const take = async (name: string) => {
    await page.waitForTimeout(1500) // prices, marks and quotes come in their own time
    const clip = { x: 0, y: await page.evaluate(() => scrollY), width: 390, height: 560, scale: 2 }
    const { data } = await devtools.send('Page.captureScreenshot', { clip })
    writeFileSync(`public/guide/${name}.png`, data, 'base64')
  }
  await page.getByText('Solana · ').waitFor()
  await take('home')
  await press('Receive')
  await page
    .getByRole('img', { name: /^QR code/ })
    .first()
    .waitFor()
  await take('receive')
  await press('Close')
  await press('Trade')
  await take('trade')
  await press('Settings')
  await page.getByRole('heading', { name: 'Safety' }).evaluate((heading) => heading.scrollIntoView())
  await take('settings')
  await press('Wallet')
  await press('Swap')
  await page.getByLabel('You pay', { exact: true }).fill('1000')
  await take('swap')
  await press('Close')
  await press('Send')
  await page.getByRole('button', { name: /^USDC/ }).last().click()
  await page.getByLabel('To', { exact: true }).fill('0x5aeda56215b167893e80b4fe645ba6d5bab767de')
  await page.getByLabel('Amount in USDC').fill('25')
  await press('Review')
  await page.getByRole('heading', { name: 'Check and send' }).waitFor()
  await take('send')
}
