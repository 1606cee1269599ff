import { chromium, type Browser, type Page } from 'playwright-core'

import { findBrowser } from '#tools/browser.ts'
import { createWorld } from '#world/world.ts'

/** A world and a browser of its own for one test file. */
export async function visit() {
  const [world, found] = await Promise.all([createWorld(), findBrowser()])
  const [{ origin, close }, browser] = await Promise.all([world.listen(), chromium.launch(found)])
  const problems: string[] = []
  const open = async (context?: Awaited<ReturnType<Browser['newContext']>>): Promise<Page> => {
    context ??= await browser.newContext({ viewport: { width: 390, height: 844 } })
    const page = await context.newPage()
    page.setDefaultTimeout(5_000) // below the test's own limit, so that a failure names its step
    page.on('pageerror', (error) => problems.push(`error ${error.message}`))
    page.on(
      'console',
      (message) => void (message.type() === 'error' && problems.push(`console ${message.text()}`)),
    )
    page.on(
      'request',
      (request) =>
        void (
          !/^(blob:|data:)/.test(request.url()) &&
          !request.url().startsWith(origin) &&
          problems.push(`outside ${request.url()}`)
        ),
    )
    await page.goto(origin)
    return page
  }
  return {
    world,
    origin,
    browser,
    open,
    problems,
    stop: async () => {
      await browser.close()
      close()
      if (problems.length > 0) throw new Error(problems.join('\n'))
    },
  }
}
