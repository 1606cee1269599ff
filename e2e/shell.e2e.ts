/// <reference lib="dom" />
import type { Locator, Page } from 'playwright-core'
import { describe, expect, test } from 'vitest'

import { confirmReview } from './confirmReview.ts'
import { press } from './press.ts'
import { openFeature } from './simpleHome.ts'
import { POWER, visitHome } from './visitHome.ts'
import { reopen } from './withSettings.ts'

const SIZES = { phone: { width: 390, height: 844 }, desktop: { width: 1280, height: 900 } }
const MIRA = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'

const WAYS: Readonly<Record<string, (page: Page) => Promise<unknown>>> = {
  'its own control': (page) => page.getByRole('button', { name: 'Close', exact: true }).click(),
  'going back': (page) => page.goBack(),
  Escape: (page) => page.keyboard.press('Escape'),
  'a pull of the finger': pullDown,
}

describe.each(Object.entries(SIZES))('on a %s', (_, size) => {
  test('home shows what is held, and every panel opens, closes in every way and leaves no trace', async () => {
    const { page } = await visitHome({
      ...size,
      motion: true,
      holds: ({ evmAddress }) => [
        ['monad', evmAddress, '25'],
        ['ethereum', evmAddress, '1'],
      ],
    })
    const panel = page.locator('.panel')
    // Its content would take the place of what a finger pulls.
    const here = page.locator('.panel:not(.z-coming)')
    for (const [way, leave] of Object.entries(WAYS)) {
      await openFeature(page, 'Settings')
      await here.getByRole('button', { name: 'Close', exact: true }).waitFor()
      await expect.poll(() => historyState(page)).toEqual({ zelvarPanel: 'settings' })
      await leave(page)
      await expect.poll(() => panel.count(), { message: `settings, ${way}` }).toBe(0)
      await expect.poll(() => historyState(page), { message: `settings, ${way}` }).toBe(null)
    }
    await wantEveryDial(page)
    const coin = await heldCoin(page)

    const before = await page.evaluate(() => history.length)
    const opens = {
      send: page.getByRole('button', { name: 'Send', exact: true }),
      receive: page.getByRole('button', { name: 'Receive', exact: true }),
      token: coin,
      activity: page.getByRole('button', { name: 'See all' }),
    }
    for (const [name, button] of Object.entries(opens)) {
      for (const [way, leave] of Object.entries(WAYS)) {
        await button.click()
        await here.getByRole('button', { name: 'Close', exact: true }).waitFor()
        await expect.poll(() => historyState(page)).toEqual({ zelvarPanel: name })
        await leave(page)
        const how = { message: `${name}, ${way}` }
        await expect.poll(() => panel.count(), how).toBe(0)
        await expect.poll(() => historyState(page), how).toBe(null)
      }
    }
    // One panel leads to the next, and one step back to what was under both.
    await coin.click()
    await panel.getByRole('button', { name: 'Send', exact: true }).click()
    await panel.getByLabel('To', { exact: true }).fill(MIRA)
    // What lies over the panel goes first.
    await panel.getByRole('button', { name: 'Pay a contact' }).click()
    const sheet = page.getByRole('dialog', { name: 'Pay a contact' })
    await sheet.waitFor()
    await page.goBack()
    await expect.poll(() => sheet.count()).toBe(0)
    await expect.poll(() => historyState(page)).toEqual({ zelvarPanel: 'send' })
    await expect.poll(() => panel.getByLabel('To', { exact: true }).inputValue()).toBe(MIRA)
    await panel.getByLabel('To', { exact: true }).focus()
    // The first Escape leaves the field with what is written in it.
    await page.keyboard.press('Escape')
    await page.waitForTimeout(500)
    await expect.poll(() => panel.count()).toBe(1)
    await page.keyboard.press('Escape')
    await expect.poll(() => panel.count()).toBe(0)
    expect(await page.evaluate(() => history.length)).toBe(before)
  })
})

test('the power home keeps its places while answers come late and money moves', async () => {
  const { page, world, account } = await visitHome({
    ...SIZES.desktop,
    settings: POWER,
    holds: ({ evmAddress }) => [
      ['monad', evmAddress, '100'],
      ['base', evmAddress, '100', 'USDC'],
      ['ethereum', evmAddress, '1'],
      ['bnb', evmAddress, '1'],
    ],
    before: ({ world }) => {
      for (const [symbol, usd] of Object.entries({ MON: 1, USDC: 1, ETH: 600, BNB: 500 }))
        world.price(symbol, usd)
      world.fault('monad', { delayMs: 600, times: Infinity })
      world.fault('bnb', { delayMs: 1200, times: Infinity })
    },
  })
  const names = () => page.locator('.z-holding .z-name').allInnerTexts()
  const tops = () =>
    page
      .locator('.z-verbs button, .z-notices, .z-holdings--list')
      .evaluateAll((all) => all.map((one) => Math.round(one.getBoundingClientRect().top)))
  const first = await tops()
  const refresh = page.getByRole('button', { name: 'Refresh', exact: true })
  await refresh.waitFor()
  await expect.poll(names).toEqual(expect.arrayContaining(['MON', 'ETH', 'BNB', 'USDC']))
  expect(await tops()).toEqual(first)

  const order = async () => (await names()).slice(0, 3)
  await expect.poll(order).toEqual(['MON', 'ETH', 'BNB'])
  await page.locator('.z-holding').nth(1).hover()
  await world.fund('bnb', account.evmAddress, '1')
  await refresh.evaluate((button: HTMLButtonElement) => button.click())
  await expect.poll(() => page.locator('.z-holding', { hasText: 'BNB' }).innerText()).toContain('$1,000.00')
  expect(await order()).toEqual(['MON', 'ETH', 'BNB'])
  await page.mouse.move(0, 0)
  await expect.poll(order).toEqual(['MON', 'BNB', 'ETH'])
})

test('one press leads from an open panel to a tab, but not away from what was written', async () => {
  const { page } = await visitHome({
    ...SIZES.desktop,
    motion: true,
    settings: POWER,
    holds: ({ evmAddress }) => [['monad', evmAddress, '25']],
  })
  const panel = page.locator('.panel')
  const trade = page.locator('[data-side-tab=trade]')
  const press = async () => {
    await page.waitForTimeout(500) // at once it would be half of a double tap
    const { x, y } = (await trade.boundingBox()) ?? { x: 0, y: 0 }
    await page.mouse.click(x + 20, y + 20)
  }
  await (await heldCoin(page)).click()
  await panel.getByRole('button', { name: 'Send', exact: true }).click()
  await panel.getByLabel('To', { exact: true }).fill(MIRA)
  await press()
  await page.waitForTimeout(500)
  expect(await panel.count()).toBe(1)
  await panel.getByLabel('To', { exact: true }).fill('')
  await press()
  await expect.poll(() => panel.count()).toBe(0)
  await expect.poll(() => trade.getAttribute('aria-current')).toBe('page')
  await expect.poll(() => historyState(page)).toBe(null)
})

test('a panel that pays stays until the payment is recorded, whoever wants it gone', async () => {
  const { page } = await visitHome({
    motion: true,
    holds: ({ evmAddress }) => [['monad', evmAddress, '25']],
  })
  await wantEveryDial(page)
  const coin = await heldCoin(page)
  await coin.click()
  await page.locator('.panel').getByRole('button', { name: 'Send', exact: true }).click()
  await page.getByLabel('To', { exact: true }).fill(MIRA)
  await page.getByLabel('Amount in MON').fill('1')
  await page.getByRole('button', { name: 'Review' }).click()
  await page.getByRole('button', { name: 'Send 1 MON' }).waitFor()
  // Without its nonce the payment is neither signed nor recorded.
  let tellNonce = () => {}
  const held = new Promise<void>((resolve) => (tellNonce = resolve))
  await page.route(/monad/, async (route) => {
    if (route.request().postData()?.includes('eth_getTransactionCount')) await held
    await route.continue()
  })
  await confirmReview(page, 'Send 1 MON')
  await page.locator('[aria-busy=true]').first().waitFor()
  for (const leave of [WAYS['going back'], WAYS['Escape'], WAYS['a pull of the finger']]) {
    await leave?.(page)
    await page.waitForTimeout(500)
    await expect.poll(() => page.locator('.panel').count()).toBe(1)
    await expect.poll(() => historyState(page)).toEqual({ zelvarPanel: 'send' })
  }
  tellNonce()
  await page.getByText('1 MON reached').waitFor()
  await page.goBack()
  await expect.poll(() => page.locator('.panel').count()).toBe(0)
  await expect.poll(() => historyState(page)).toBe(null)
})

test('what breaks in one panel stays in it', async () => {
  const { page } = await visitHome({
    motion: true,
    before: ({ page }) => page.route(/\/assets\/ReceivePanel-.*\.js/, (route) => route.abort()),
  })
  await wantEveryDial(page)
  await page.getByRole('button', { name: 'Receive', exact: true }).first().click()
  await page.getByRole('heading', { name: 'ZELVAR has been updated' }).waitFor()
  await page.getByRole('button', { name: 'Back', exact: true }).click()
  await expect.poll(() => page.locator('.panel').count()).toBe(0)
  await expect.poll(() => historyState(page)).toBe(null)
  await page.getByRole('button', { name: 'Send', exact: true }).click()
  await page.locator('.panel').getByRole('button', { name: 'Close', exact: true }).waitFor()
  await expect.poll(() => historyState(page)).toEqual({ zelvarPanel: 'send' })
})

test('a page that is loaded again begins at the top of home, without the panel and its step in the history', async () => {
  const { page } = await visitHome({ motion: true })
  await wantEveryDial(page)
  await press(page, 'Trade')
  await press(page, /^Private transfer/)
  await expect.poll(() => historyState(page)).toEqual({ zelvarPanel: 'privacy' })
  await page.addInitScript(() => {
    const look = () => {
      if (document.querySelector('main')?.textContent === '')
        document.documentElement.dataset['wasEmpty'] = ''
      requestAnimationFrame(look)
    }
    look()
  })
  await reopen(page)
  await page.locator('.z-shell').waitFor()
  await expect.poll(() => historyState(page)).toBe(null)
  expect(await page.locator('.panel').count()).toBe(0)
  // No empty page stood between the lock and home.
  expect(await page.locator('html[data-was-empty]').count()).toBe(0)
  await page.getByText('Home base').waitFor()
  expect(await page.evaluate(() => scrollY)).toBe(0)
})

test('both shells show the account that was chosen', async () => {
  const { page } = await visitHome({ motion: true })
  await wantEveryDial(page)
  // The light lies under its tab, also once the text is larger.
  const light = page.locator('.z-pill--slides > i')
  const heightOf = async (one: Locator) => Math.round((await one.boundingBox())?.height ?? 0)
  const first = await heightOf(light)
  await page.evaluate(() => document.documentElement.style.setProperty('--text-scale', '1.3'))
  await expect.poll(() => heightOf(light)).toBeGreaterThan(first * 1.2)

  const sheet = page.getByRole('dialog')
  const before = await page.evaluate(() => history.length)
  for (const leave of [WAYS['going back'], WAYS['Escape']]) {
    await page.getByRole('button', { name: 'Account 1' }).click()
    await sheet.waitFor()
    await expect.poll(() => historyState(page)).not.toBe(null)
    await leave?.(page)
    await expect.poll(() => sheet.count()).toBe(0)
    await expect.poll(() => historyState(page)).toBe(null)
  }
  expect(await page.evaluate(() => history.length)).toBeLessThanOrEqual(before + 1)
  await page.getByRole('button', { name: 'Account 1' }).click()
  await page.getByRole('button', { name: 'Add an account' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Account 2' }).waitFor()
  await page.keyboard.press('Escape')
  await page.getByRole('button', { name: 'Settings', exact: true }).click()
  await page.getByRole('button', { name: 'Switch to simple mode' }).click()
  await page.getByRole('button', { name: 'You', exact: true }).click()
  const account = page.getByRole('dialog').getByRole('button', { name: 'Account 2' })
  await expect.poll(() => account.isVisible()).toBe(true)
})

async function wantEveryDial(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'You', exact: true }).click()
  await page.getByRole('button', { name: /^Power mode/ }).click()
  await page.locator('.z-shell').waitFor()
}

async function heldCoin(page: Page): Promise<Locator> {
  const coin = page.getByRole('button', { name: /^MON/ }).filter({ hasText: '25' })
  await coin.waitFor()
  return coin
}

function historyState(page: Page): Promise<unknown> {
  return page.evaluate(() => history.state as unknown)
}

async function pullDown(page: Page): Promise<void> {
  // At once it would be half of a double tap.
  await page.waitForTimeout(400)
  const touch = await page.context().newCDPSession(page)
  const at = (type: 'touchStart' | 'touchMove' | 'touchEnd', y: number) =>
    touch.send('Input.dispatchTouchEvent', { type, touchPoints: type === 'touchEnd' ? [] : [{ x: 190, y }] })
  await at('touchStart', 60)
  for (let y = 90; y < 500; y += 40) await at('touchMove', y)
  await at('touchEnd', 500)
  await touch.detach()
}
