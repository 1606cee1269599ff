/// <reference lib="dom" />
import type { Locator } from 'playwright-core'
import decodeQR from 'qr/decode.js'
import { expect, test } from 'vitest'

import { visitHome } from './visitHome.ts'

test('every address, scanned from the screen, is the account’s own', async () => {
  const { page, account } = await visitHome()
  await page.getByRole('button', { name: 'Add', exact: true }).click()
  await page.getByRole('button', { name: 'An exchange or wallet' }).click()
  const ticket = page.locator('.z-ticket')
  await expect.poll(() => scanned(ticket)).toBe(account.evmAddress)

  // The browser refuses, and a toast of two lines says so. It is soon gone, so the page itself looks at it.
  const copy = page.getByRole('button', { name: 'Copy address' })
  const isClear = copy.evaluate(
    (button) =>
      new Promise<boolean>((resolve) => {
        const look = () => {
          const toast = document.querySelector('.z-toast')?.getBoundingClientRect()
          if (toast && toast.top > button.getBoundingClientRect().bottom) resolve(true)
          else requestAnimationFrame(look)
        }
        look()
      }),
  )
  await copy.click()
  expect(await isClear).toBe(true)

  await page.getByRole('button', { name: 'Bitcoin', exact: true }).click()
  await expect.poll(() => scanned(ticket)).toBe(account.bitcoinAddress)

  // This address takes longest to derive, and would move the others while they are scanned.
  await page.getByRole('button', { name: 'Quantus', exact: true }).waitFor()
  await page.getByRole('button', { name: /^Show all/ }).click()
  const tickets = await ticket.all()
  expect(tickets.length).toBeGreaterThan(20)
  const addresses = new Set([...Object.values(account), ...Object.values(account.cosmosAddresses)])
  const seen = new Set<string>()
  for (const one of tickets) {
    const address = await one.innerText()
    await expect.poll(() => scanned(one)).toBe(address)
    seen.add(address)
  }
  const quantus = [...seen].filter((address) => !addresses.has(address))
  expect(quantus.length).toBeLessThanOrEqual(1)
  expect(seen).toContain(account.solanaAddress)
})

/** What a camera reads on this ticket; nothing while the code still moves. */
async function scanned(ticket: Locator): Promise<string | undefined> {
  const picture = await ticket.locator('svg').screenshot()
  const { width, height, light } = await ticket.page().evaluate(async (png) => {
    const bitmap = await createImageBitmap(new Blob([Uint8Array.from(atob(png), (one) => one.charCodeAt(0))]))
    const { width, height } = bitmap
    const pen = new OffscreenCanvas(width, height).getContext('2d')
    if (!pen) throw new Error('There is nothing to draw with.')
    pen.drawImage(bitmap, 0, 0)
    const { data } = pen.getImageData(0, 0, width, height)
    const light = Array.from({ length: width * height }, (_, at) => (Number(data[4 * at]) > 127 ? 1 : 0))
    return { width, height, light: light.join('') }
  }, picture.toString('base64'))
  const data = Uint8Array.from({ length: 4 * light.length }, (_, at) => 255 * Number(light[at >> 2]))
  try {
    return decodeQR({ width, height, data }, { timeLimit: 1000 })
  } catch {
    return undefined
  }
}
