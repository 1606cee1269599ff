import { expect, test } from 'vitest'

import { photograph } from './photograph.ts'
import { visit } from './visit.ts'

test('the prover check proves twice on several threads, and says so in its title', async () => {
  const { page } = await visit({ path: '/zkcheck' })
  await page.getByText('isolated: true').waitFor()
  await page.getByText('This device can make confidential-balance proofs.').waitFor()
  await expect.poll(() => page.title()).toMatch(/^zkcheck \{"ok":true,"runs":\[\d+,\d+\]\}$/)
  await photograph(page, 'zkcheck')
})
