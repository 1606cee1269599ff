import type { Page } from 'playwright-core'
import { expect } from 'vitest'

import { barriersOn } from './barriers.ts'
import { photograph } from './photograph.ts'

/** Photographs a screen and holds that nothing on it keeps somebody from using it, once it has come to rest. */
export async function look(page: Page, name: string): Promise<void> {
  await photograph(page, name)
  await expect.poll(() => barriersOn(page), { message: name }).toEqual([])
}
