import type { Page } from 'playwright-core'

import { press } from './press.ts'
import type { HomeOptions } from './visitHome.ts'

/** Somebody who can take a name, and pay friends by theirs. */
export const PERSON: HomeOptions = {
  with: ['stealth'],
  holds: ({ evmAddress }) => [
    ['monad', evmAddress, '60'],
    ['monad', evmAddress, '50', 'USDC'],
  ],
}

/** From home to the messages of an account that can be written to and paid under this name. */
export async function takeName(page: Page, handle: string): Promise<void> {
  await press(page, 'Friends')
  await press(page, 'Set up messages')
  await press(page, 'Add 0.2 MON')
  await press(page, 'Publish my keys')
  await page.getByRole('textbox', { name: 'Pick a handle' }).fill(handle)
  await press(page, 'Claim this handle')
  await page.getByText('No conversations yet.').waitFor()
}
