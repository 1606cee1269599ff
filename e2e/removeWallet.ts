import type { Page } from 'playwright-core'
import { expect } from 'vitest'

import { acceptTerms } from './newWallet.ts'
import { reload } from './withSettings.ts'

/** As somebody who forgot the password. That they agreed to the terms is forgotten too. */
export async function removeWallet(page: Page): Promise<void> {
  await reload(page)
  const terms = page.getByRole('heading', { name: 'Your own wallet for digital money' })
  const forgot = page.getByRole('button', { name: /^(Forgot your password|Can’t unlock it)/ })
  await terms.or(forgot).waitFor()
  if (await terms.isVisible()) await acceptTerms(page)
  await forgot.click()
  const remove = page.getByRole('button', { name: 'Remove from this device' })
  expect(await remove.isDisabled()).toBe(true)
  await page.getByRole('checkbox').check()
  await remove.click()
}
