import type { Locator, Page } from 'playwright-core'

/** The home's row of a coin once it is worth a dollar. Until then the same row can stand for another network's empty one. */
export const fundedRow = (page: Page, symbol: string): Locator =>
  page.locator('.z-holding', { hasText: new RegExp(String.raw`${symbol}.*\$[1-9]`, 's') }).first()
