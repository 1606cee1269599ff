import type { Page } from 'playwright-core'

/** Presses a review's button once it takes presses: a review ignores them for a moment after it appears or changes. */
export async function confirmReview(page: Page, name: string | RegExp): Promise<void> {
  await page.getByRole('button', { name }).and(page.locator(':not([aria-disabled])')).click()
}
