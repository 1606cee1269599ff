import type { Locator, Page } from 'playwright-core'
import { expect } from 'vitest'

import { press } from './press.ts'

/** Has the test site connect over WalletConnect, up to the sheet that asks the person. Gives the sheet of all its requests. */
export async function pairSite(wallet: Page, site: Page): Promise<Locator> {
  await press(site, 'Connect with WalletConnect')
  await expect.poll(() => site.getByRole('status').innerText()).toBe('Waiting for the wallet…')
  const uri = await site.getByLabel('Link for the wallet').inputValue()
  await wallet.bringToFront()
  await press(wallet, 'Everything')
  await press(wallet, /^Connect a site/)
  await wallet.getByLabel('The site’s link').fill(uri)
  await press(wallet, 'Connect')
  return wallet.getByRole('dialog').filter({ hasText: 'Requested by' })
}
