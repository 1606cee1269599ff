import { expect, test } from 'vitest'

import { scriptsUntilWelcome } from '#tools/size.mjs'

import { acceptTerms } from './newWallet.ts'
import { visit } from './visit.ts'

test('the ways in open while all but the first scripts are still on their way', async () => {
  const { page, context } = await visit()
  const first = scriptsUntilWelcome(process.env['APP_FOLDER'] ?? 'dist/local')
  await context.route(/\.js$/, async (route) => {
    const name = route.request().url().split('/').at(-1) ?? ''
    // The worker with the keys loads beside the page.
    if (first.has(name) || name.startsWith('keyringWorker')) await route.continue()
  })
  await page.reload()
  expect(await page.title()).toBe('ZELVAR')
  await acceptTerms(page)
  await page.getByRole('button', { name: 'More ways in' }).waitFor()
})
