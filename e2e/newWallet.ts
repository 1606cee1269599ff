import type { Page } from 'playwright-core'

import { drawnTexts, watchDrawnText } from './drawnText.ts'

export const PASSWORD = 'orbit lemon quiet harbor velvet drum'

/** From the first page to the unlocked wallet, as a person goes it. Gives back the phrase. */
export async function makeNewWallet(page: Page): Promise<string[]> {
  await acceptTerms(page)
  await page.getByRole('button', { name: 'More ways in' }).click()
  await page.getByRole('button', { name: 'Create with a written phrase' }).click()
  const words = await writeDownWords(page)
  await page.getByRole('button', { name: 'Continue' }).click()
  await page.getByLabel(/^Password/).fill(PASSWORD)
  await page.getByLabel('The same again').fill(PASSWORD)
  await page.getByRole('button', { name: 'Create the wallet' }).click()
  await page.getByRole('button', { name: 'Send' }).waitFor({ timeout: 20_000 })
  return words
}

export async function acceptTerms(page: Page): Promise<void> {
  await watchDrawnText(page)
  await page.getByRole('checkbox').check()
  await page.getByRole('button', { name: 'Continue' }).click()
}

/** Reads the words of a new wallet and answers the questions about them. */
export async function writeDownWords(page: Page): Promise<string[]> {
  const grid = page.getByRole('list', { name: 'Recovery phrase' })
  await grid.waitFor()
  const words = await drawnTexts(grid)
  await page.getByRole('button', { name: 'I wrote them down' }).click()
  const questions = page.getByRole('group', { name: /^Word \d+$/ })
  await questions.first().waitFor()
  for (const question of await questions.all()) {
    const asked = Number((await question.locator('legend').innerText()).replace(/\D/g, ''))
    const choices = await drawnTexts(question)
    await question
      .getByRole('button')
      .nth(choices.indexOf(words[asked - 1] ?? ''))
      .click()
  }
  return words
}
