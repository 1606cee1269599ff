/// <reference lib="dom" />
import { expect, test } from 'vitest'

import { scriptsUntilWelcome } from '#tools/size.mjs'

import { acceptTerms } from './newWallet.ts'
import { visit } from './visit.ts'

test('the ways in open while all but the first scripts are still on their way', async () => {
  const { page, context } = await visit()
  const first = scriptsUntilWelcome(process.env['APP_FOLDER'] ?? 'dist/local')
  await context.route(/\.js$/, async (route) => {
    const name = route.request().url().split('/').at(-1) ?? ''
    // The worker with the keys loads beside the page, and so does the look at the browser's age.
    if (first.has(name) || /^(?:keyringWorker|old-browser)/.test(name)) await route.continue()
  })
  await page.reload()
  expect(await page.title()).toBe('ZELVAR')
  await acceptTerms(page)
  await page.getByRole('button', { name: 'More ways in' }).waitFor()
})

test.each([
  ['en-US', 'This browser is too old'],
  ['ko-KR', '브라우저가 너무 오래됐어요'],
])('an old browser is told so, in %s', async (locale, title) => {
  const { page, context, origin } = await visit({ path: '/terms', locale })
  await context.addInitScript(() => Reflect.deleteProperty(AbortSignal, 'any'))
  await page.goto(origin)
  await page.getByRole('heading', { name: title }).waitFor()
  // The app is loaded by now, and leaves the words as they are.
  expect(await page.getByRole('button').count()).toBe(0)
})
