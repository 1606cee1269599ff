import type { Page } from 'playwright-core'

import { press } from './press.ts'

/** The conversation is still there when a proposal has led away from it. */
export async function openAgent(page: Page): Promise<void> {
  await press(page, 'Agent')
  const key = page.getByLabel('API key')
  await key
    .or(page.getByRole('textbox', { name: 'Ask the agent' }))
    .first()
    .waitFor()
  if (await key.isVisible()) {
    await key.fill('key')
    await press(page, 'Use the cloud model')
  }
}
