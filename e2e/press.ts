import type { Locator, Page } from 'playwright-core'

/** By its whole name. */
export const button = (within: Page | Locator, name: string | RegExp): Locator =>
  within.getByRole('button', { name, exact: true })

/** Where a sheet lies over a button of the same name, the one in the sheet. */
export const press = (within: Page | Locator, name: string | RegExp): Promise<void> =>
  button(within, name).last().click()

export const openTab = (page: Page, name: string | RegExp): Promise<void> =>
  page.getByRole('tab', { name, exact: true }).click()
