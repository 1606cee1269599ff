import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { drawnTexts, watchDrawnText } from './drawnText.ts'
import { keptRecords } from './keptTexts.ts'
import { PASSWORD } from './newWallet.ts'
import { visit } from './visit.ts'

/** What the keys are called that a new wallet needs, in the order of the way. */
const LANGUAGES = {
  en: ['Continue', 'More ways in', 'Create with a written phrase', 'I wrote them down', 'Continue'],
  zh: ['继续', '其他方式', '用手写助记词创建', '已经写下来了', '继续'],
  ja: ['続ける', 'ほかの方法', '紙に書くフレーズで作成', '書き留めました', '続ける'],
  ko: ['계속하기', '다른 방법', '종이에 적는 문구로 만들기', '적어 두었어요', '계속하기'],
} as const

test.each(Object.entries(LANGUAGES))(
  'a wallet is made with the keyboard alone, in %s',
  async (locale, [agreed, more, create, written, confirmed]) => {
    const { page } = await visit({ locale })
    await watchDrawnText(page)
    const press = async (name: string) => {
      await tabTo(page, page.getByRole('button', { name, exact: true }))
      await page.keyboard.press('Enter')
    }
    await tabTo(page, page.getByRole('checkbox'))
    await page.keyboard.press('Space')
    await press(agreed)
    await press(more)
    await press(create)
    const grid = page.locator('ol.z-words')
    await grid.waitFor()
    const words = await drawnTexts(grid)
    await press(written)
    const questions = page.locator('fieldset')
    await questions.first().waitFor()
    for (const question of await questions.all()) {
      const asked = Number((await question.locator('legend').innerText()).replace(/\D/g, ''))
      const right = (await drawnTexts(question)).indexOf(words[asked - 1] ?? '')
      await tabTo(page, question.getByRole('button').nth(right))
      await page.keyboard.press('Space')
    }
    await press(confirmed)
    const [password, again] = [page.locator('input').nth(0), page.locator('input').nth(1)]
    await tabTo(page, password)
    await page.keyboard.type(PASSWORD)
    await tabTo(page, again)
    await page.keyboard.type(PASSWORD)
    await page.keyboard.press('Enter')
    await expect.poll(() => keptRecords(page)).toHaveProperty('vault')
    expect(await page.evaluate(() => document.documentElement.lang)).toMatch(locale)
  },
)

async function tabTo(page: Page, wanted: Locator): Promise<void> {
  await wanted.waitFor()
  const isThere = () => wanted.evaluate((element) => element === document.activeElement)
  for (let presses = 0; presses < 40 && !(await isThere()); presses++) await page.keyboard.press('Tab')
  expect(await isThere()).toBe(true)
  // The ring of a field grows.
  await expect.poll(() => wanted.evaluate(showsFocus)).toBe(true)
}

/** A ring around the control, or around the field that it stands in. */
function showsFocus(element: Element): boolean {
  const ring = getComputedStyle(element)
  const field = element.closest('.z-input')
  const isRinged = ring.outlineStyle !== 'none' && parseFloat(ring.outlineWidth) >= 2
  return isRinged || (field !== null && getComputedStyle(field).boxShadow.includes('2px'))
}
