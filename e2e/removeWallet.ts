import type { Page } from 'playwright-core'
import { expect } from 'vitest'

import { acceptTerms } from './newWallet.ts'
import { reload } from './withSettings.ts'

/** As somebody who forgot the password, up to the ways in to the next wallet. */
export async function removeWallet(page: Page): Promise<void> {
  await reload(page)
  await page.getByRole('button', { name: /^(Forgot your password|Can’t unlock it)/ }).click()
  const remove = page.getByRole('button', { name: 'Remove from this device' })
  expect(await remove.isDisabled()).toBe(true)
  await page.getByRole('checkbox').check()
  await remove.click()
  // The checkbox of the removal is still there for a moment.
  await page.getByRole('heading', { name: 'Your own wallet for digital money' }).waitFor()
  await acceptTerms(page)
}
