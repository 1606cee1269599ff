import { expect, test } from 'vitest'

import { visit } from './visit.ts'

test('the page opens', async () => {
  const { page } = await visit()
  expect(await page.title()).toBe('ZELVAR')
  expect(await page.locator('#root').innerText()).not.toBe('')
})
