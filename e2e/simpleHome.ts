import type { Page } from 'playwright-core'

export async function ownAddress(page: Page): Promise<string> {
  await page.getByRole('button', { name: 'Add', exact: true }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'An exchange or wallet' }).click()
  const address = (await page.getByText(/^0x[0-9a-fA-F]{40}$/).innerText()).trim()
  await page.getByRole('button', { name: 'Close' }).click()
  return address
}

export async function openFeature(page: Page, name: string): Promise<void> {
  await page.getByRole('button', { name: 'Everything' }).click()
  await page
    .getByRole('dialog')
    .getByRole('button', { name: new RegExp(`^${name}`) })
    .first() // "Swap" is also how "Swap on NEAR" begins.
    .click()
}

export async function openHolding(page: Page, name: string): Promise<void> {
  await page.getByRole('button', { name: new RegExp(`^${name}`) }).click()
}

export async function openSettings(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'You', exact: true }).click()
  await page.getByRole('button', { name: /^Settings/ }).click()
  await page.getByRole('heading', { name: 'Settings' }).waitFor()
}

/** Adds "Account 2" from home, and goes on with the first. */
export async function addAccount(page: Page): Promise<void> {
  await openAccounts(page)
  await page.getByRole('button', { name: 'Add an account' }).click()
  await page
    .getByRole('button', { name: /^Account 2/ })
    .nth(1)
    .waitFor()
  await page
    .getByRole('button', { name: /^Account 1/ })
    .last()
    .click()
}

export async function openAccounts(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'You', exact: true }).click()
  await page.getByRole('button', { name: /, change$/ }).click()
}
