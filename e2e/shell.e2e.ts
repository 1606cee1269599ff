import type { Page } from 'playwright-core'
import { describe, expect, test } from 'vitest'

import { makeNewWallet } from './newWallet.ts'
import { openFeature } from './simpleHome.ts'
import { visit } from './visit.ts'

const SIZES = { phone: { width: 390, height: 844 }, desktop: { width: 1280, height: 900 } }

/** Every way out of a panel. */
const WAYS: Readonly<Record<string, (page: Page) => Promise<unknown>>> = {
  'its own control': (page) => page.getByRole('button', { name: 'Close', exact: true }).click(),
  'going back': (page) => page.goBack(),
  Escape: (page) => page.keyboard.press('Escape'),
  'a pull of the finger': pullDown,
}

describe.each(Object.entries(SIZES))('on a %s', (_, size) => {
  test('every panel opens, closes in every way, and leaves no trace in the history', async () => {
    const { page } = await visit(size)
    await makeNewWallet(page)
    const before = await page.evaluate(() => history.length)
    for (const name of ['Receive', 'Send']) {
      for (const [way, leave] of Object.entries(WAYS)) {
        await openFeature(page, name)
        const panel = page.locator('.panel')
        await panel.getByRole('button', { name: 'Close', exact: true }).waitFor()
        await expect
          .poll(() => page.evaluate(() => history.state))
          .toMatchObject({ zelvarPanel: expect.any(String) })
        await leave(page)
        await expect.poll(() => panel.count(), `${name}, ${way}`).toBe(0)
        await expect.poll(() => page.evaluate(() => history.state), `${name}, ${way}`).toBe(null)
      }
    }
    expect(await page.evaluate(() => history.length)).toBe(before + 1)
  })
})

async function pullDown(page: Page): Promise<void> {
  const touch = await page.context().newCDPSession(page)
  const at = (type: 'touchStart' | 'touchMove' | 'touchEnd', y: number) =>
    touch.send('Input.dispatchTouchEvent', { type, touchPoints: type === 'touchEnd' ? [] : [{ x: 190, y }] })
  await at('touchStart', 60)
  for (let y = 90; y < 500; y += 40) await at('touchMove', y)
  await at('touchEnd', 500)
  await touch.detach()
}
