/// <reference lib="dom" />
import type { Page } from 'playwright-core'

import { fakeShell, tellFromPlugin } from './fakeShell.ts'
import type { Visit } from './visit.ts'

type Options = Record<string, string | null>

/** What the binding below puts on the web view's window. */
interface Bridged {
  toWallet: (method: string, paramsJson: string) => Promise<Options>
}

/**
 * Makes the visit's page the phone app, with a `DappBrowser` plugin whose web view is a second tab. Every https address
 * there shows the world's test site, and gets an EVM provider.
 */
export async function fakeDappBrowser({ page, context, world }: Visit) {
  const calls: string[] = []
  const replies = new Map<string, (reply: Options) => void>()
  const webView = await context.newPage()
  const tell = (event: string, data: object = {}) => tellFromPlugin(page, event, data)

  await webView.route('https://*/**', async (route) => {
    const { pathname, search } = new URL(route.request().url())
    const response = await world.fetch(pathname === '/' ? '/x/site' : pathname + search)
    await route.fulfill({ headers: Object.fromEntries(response.headers), body: await response.text() })
  })
  await webView.exposeFunction('toWallet', async (method: string, paramsJson: string) => {
    const id = crypto.randomUUID()
    const reply = new Promise((resolve) => replies.set(id, resolve))
    await tell('request', { id, origin: new URL(webView.url()).origin, ns: 'evm', method, paramsJson })
    return reply
  })
  await injectProvider(webView)

  await fakeShell(page, 'DappBrowser', async (method: string, options: Options) => {
    if (method === 'resolve') return replies.get(options['id'] ?? '')?.(options)
    calls.push([method, ...Object.values(options)].join(' '))
    if (method === 'open') await webView.goto(options['url'] ?? '')
  })
  await page.bringToFront()
  return { webView, calls, closeByHand: () => tell('closed') }
}

function injectProvider(webView: Page) {
  return webView.addInitScript(() => {
    const request = async ({ method, params = [] }: { method: string; params?: unknown }) => {
      const { resultJson, errorJson } = await (window as unknown as Bridged).toWallet(
        method,
        JSON.stringify(params),
      )
      if (errorJson) throw JSON.parse(errorJson)
      return JSON.parse(resultJson ?? '') as unknown
    }
    Object.assign(window, { ethereum: { request } })
  })
}
