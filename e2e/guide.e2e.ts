/// <reference lib="dom" />
import { mkdirSync, writeFileSync } from 'node:fs'

import { expect, test } from 'vitest'

import { photograph } from './photograph.ts'
import { POWER, visitHome } from './visitHome.ts'

test('the guide opens from the head of the wallet, and its chips lead to their sections', async () => {
  const { page } = await visitHome({ settings: POWER })
  // A picture that doesn't load leaves no gap.
  await page.route('**/guide/swap.png', (route) => route.abort())
  await page.getByRole('button', { name: 'Guide', exact: true }).click()
  const guide = page.getByRole('dialog', { name: 'Guide' })
  await guide.getByRole('heading', { name: 'What it is' }).waitFor()
  await photograph(page, 'guide')

  await guide.getByRole('button', { name: 'Swap', exact: true }).click()
  await guide.getByRole('img', { name: 'The Trade section with its tiles' }).scrollIntoViewIfNeeded()
  await expect
    .poll(() => guide.getByRole('img', { name: 'A swap: what you pay and what you get' }).count())
    .toBe(0)

  await guide.getByRole('button', { name: 'Accounts', exact: true }).click()
  const below = async () => {
    const bar = await guide.getByRole('navigation').boundingBox()
    const heading = await guide.getByRole('heading', { name: 'Several accounts' }).boundingBox()
    return (heading?.y ?? 0) - (bar ? bar.y + bar.height : 0)
  }
  await expect.poll(below).toBeGreaterThan(0)
  expect(await below()).toBeLessThan(90)

  await photograph(page, 'guide-section')

  await page.goBack()
  await guide.waitFor({ state: 'detached' })
})

// GUIDE_PICTURES=1 takes the pictures of the guide anew, into public/guide. They ship with the app.
if (process.env['GUIDE_PICTURES'])
  test('the pictures of the guide', { timeout: 120_000 }, async () => {
    mkdirSync('public/guide', { recursive: true })
    const { page, context } = await visitHome({
      settings: POWER,
      holds: ({ evmAddress, solanaAddress }) => [
        ['monad', evmAddress, '64000'],
        ['monad', evmAddress, '120', 'USDC'],
        ['ethereum', evmAddress, '0.4'],
        ['solana', solanaAddress, '3'],
      ],
    })
    const devtools = await context.newCDPSession(page)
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
  })
