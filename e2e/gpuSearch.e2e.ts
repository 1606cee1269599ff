import { chromium } from 'playwright-core'
import { rolldown } from 'rolldown'
import { expect, onTestFinished, test } from 'vitest'

import { findBrowser } from '#tools/browser.ts'

import type { searchBothWays } from './gpuSearchPage.ts'

test("the vault's search finds the same on a GPU as on the processor", async () => {
  const bundle = await rolldown({ input: 'e2e/gpuSearchPage.ts', platform: 'browser' })
  const { output } = await bundle.generate({ format: 'iife', name: 'page' })
  const found = await findBrowser()
  const args = [...found.args, '--enable-unsafe-webgpu', '--use-webgpu-adapter=swiftshader']
  const browser = await chromium.launch({ ...found, args })
  onTestFinished(() => browser.close())
  const page = await browser.newPage()
  // Only secure pages see the GPU.
  await page.route('**', (route) => route.fulfill({ contentType: 'text/html', body: '' }))
  await page.goto('http://localhost/')
  await page.addScriptTag({ content: output[0].code })
  const searches = (await page.evaluate('page.searchBothWays()')) as Awaited<
    ReturnType<typeof searchBothWays>
  >

  for (const [name, { gpu, cpu }] of Object.entries(searches)) expect([name, gpu]).toEqual([name, cpu])
  const hits = Object.values(searches).map((search) => search.hits)
  expect(hits.slice(0, -1).every((count) => count > 0)).toBe(true)
  expect(hits[1]).toBeGreaterThan(4095)
})
