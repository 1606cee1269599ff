/// <reference lib="dom" />
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'

import tailwindcss from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import type { Page } from 'playwright-core'
import { build } from 'vite'
import { afterAll, beforeAll, expect, test } from 'vitest'

import { SKINS } from '#app/settings/core/skins.ts'

import { barriersOn } from './barriers.ts'
import { faintTexts } from './faintTexts.ts'
import { photograph } from './photograph.ts'
import { visit, type VisitOptions } from './visit.ts'

const BOARDS = [
  'book',
  'positions',
  'gate',
  'agent',
  'agent&sheet',
  'messages',
  'posts',
  'library',
  'market',
  'form',
  'quote',
  'job',
  'coins',
]
/** Every skin takes minutes: set EVERY_SKIN after changing a colour. Otherwise the plain look stands for all. */
const skins = ['mode', ...(process.env['EVERY_SKIN'] ? SKINS.map(({ id }) => id) : [])]
const appFolder = mkdtempSync(join(tmpdir(), 'gallery-'))

beforeAll(async () => {
  await build({
    configFile: false,
    logLevel: 'error',
    root: 'src/app/ui/gallery',
    publicDir: resolve('public'),
    plugins: [react(), tailwindcss()],
    build: {
      outDir: appFolder,
      emptyOutDir: true,
      assetsInlineLimit: 0,
      minify: false,
      reportCompressedSize: false,
    },
  })
})
afterAll(() => rmSync(appFolder, { recursive: true }))

async function gallery(options: VisitOptions = {}) {
  const { page, origin } = await visit({ appFolder, real: [], ...options })
  const show = async (board: string) => {
    await page.goto(`${origin}/?show=${board}`)
    await page.locator('[aria-modal=true], main').first().waitFor()
    // A font is asked for only once its first words are drawn.
    await page.evaluate(async () => {
      for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame)
      await document.fonts.ready
    })
  }
  return { page, show }
}

const endlessAnimations = (page: Page) =>
  page.evaluate(() =>
    document
      .getAnimations()
      .filter((one) => one.effect?.getTiming().iterations === Infinity)
      .map((one) => `moves for ever: ${(one as CSSAnimation).animationName}`),
  )

test('the parts suit fingers, screen readers, large text and reduced motion on a small phone', async () => {
  // Tall, because only controls in sight are measured.
  const { page, show } = await gallery({ width: 360, height: 3200, touch: true })
  const found: string[] = []
  const look = async (board: string) => {
    const barriers = [...(await barriersOn(page)), ...(await endlessAnimations(page))]
    found.push(...barriers.map((barrier) => `${board}: ${barrier}`))
    await photograph(page, `kit-${board}`)
  }
  for (const board of BOARDS) {
    await show(`${board}&still`)
    await look(board)
  }
  await show('posts')
  await page.getByRole('button', { name: 'Open the picture' }).first().click()
  await look('viewer')
  expect(found).toEqual([])
})

test.for(skins)('the words of the parts stand out in the skin %s', async (skin) => {
  const { page, show } = await gallery({ width: 1280, height: 1300 })
  const faint: string[] = []
  for (const board of BOARDS) {
    await show(`${board}&still&skin=${skin}`)
    if (skin !== 'mode') await page.locator('.z-sky').waitFor()
    if (board === 'posts') await page.getByRole('button', { name: 'Options' }).first().click()
    faint.push(...(await faintTexts(page)).map((text) => `${board}: ${text}`))
  }
  expect(faint).toEqual([])
})

test('a book that changes ten times a second moves nothing, and the price under the pointer is the one taken', async () => {
  const { page, show } = await gallery({ width: 1280, height: 900 })
  await show('book')
  // In one step: a row may go between being found and being measured.
  const places = () =>
    page.evaluate(() =>
      Array.from(document.querySelectorAll('.z-book, .z-book__mid, .z-book li'), (one) =>
        one.getBoundingClientRect().toJSON(),
      ),
    )
  const before = await places()
  const bids = page.getByRole('list', { name: 'Buy orders' })
  await bids.hover({ position: { x: 40, y: 100 } })
  const level = bids.locator('button:hover')
  const mid = page.locator('.z-book__mid b')
  const marketMoves = async () => expect.poll(() => mid.innerText()).not.toBe(await mid.innerText())
  await marketMoves()
  const price = await level.locator('span').first().innerText()
  await marketMoves()
  await page.mouse.down()
  await page.mouse.up()
  await expect.poll(() => page.getByRole('textbox', { name: 'Price' }).inputValue()).toBe(price)
  expect(await places()).toEqual(before)
})

test('a thread of 5,000 messages opens at its end, and older ones join without moving what is being read', async () => {
  const { page, show } = await gallery()
  await show('messages')
  const thread = page.getByRole('region', { name: 'Messages with @mira' })
  const inSight = (text: string) =>
    page
      .getByText(text, { exact: true })
      .last()
      .evaluate((message) => {
        const { x, y, width, height } = message.getBoundingClientRect()
        return document.elementFromPoint(x + width / 2, y + height / 2) === message
      })
  await expect.poll(() => inSight('See you at the north gate')).toBe(true)
  await expect.poll(() => page.locator('.z-bubble').count()).toBe(50)
  await thread.getByText('Message 4952').evaluate((message) => message.scrollIntoView({ block: 'center' }))
  await page.getByText('Message 4901').waitFor()
  await expect.poll(() => inSight('Message 4952')).toBe(true)
  await page.getByRole('textbox', { name: 'Message' }).fill('Bring a coat')
  await page.keyboard.press('Enter')
  await expect.poll(() => inSight('Bring a coat')).toBe(true)
})

test('a notice stands above the place to write, and who sends it away goes on writing', async () => {
  const { page, show } = await gallery()
  await show('messages')
  await page.getByRole('button', { name: 'Notice' }).click()
  const field = page.getByRole('textbox', { name: 'Message' })
  await field.fill('Bring a')
  const gap = async () => {
    const [notice, write] = await Promise.all(
      ['.z-toast', '.z-write'].map((part) => page.locator(part).boundingBox()),
    )
    return notice && write && write.y - notice.y - notice.height
  }
  await expect.poll(gap).toBeGreaterThan(0)
  await page.getByRole('button', { name: 'Hide this notice' }).click()
  await page.locator('.z-toast').waitFor({ state: 'detached' })
  await page.keyboard.type(' coat')
  await expect.poll(() => field.inputValue()).toBe('Bring a coat')
})

test('the keyboard works a menu and a picture viewer, and comes back to where it was', async () => {
  const { page, show } = await gallery()
  await show('posts')
  const focused = () =>
    page.evaluate(() => document.activeElement?.ariaLabel ?? document.activeElement?.textContent)
  await page.getByRole('button', { name: 'Options' }).last().press('Enter')
  const box = await page.getByRole('menu').boundingBox()
  expect(box && box.x >= 0 && box.y >= 0 && box.y + box.height <= 844).toBe(true)
  await page.keyboard.press('ArrowUp')
  await expect.poll(focused).toBe('Copy post id')
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Enter')
  await page.getByText('Hidden', { exact: true }).waitFor()
  await expect.poll(focused).toBe('Options')

  await page.getByRole('button', { name: 'Open the picture' }).first().press('Enter')
  await page.keyboard.press('ArrowLeft')
  await page.getByText('Picture 3 of 3').waitFor()
  await page.keyboard.press('Escape')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await expect.poll(focused).toBe('Open the picture')
})
