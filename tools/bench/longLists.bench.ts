/// <reference lib="dom" />
import { existsSync } from 'node:fs'
import { resolve } from 'node:path'

import { chromium, type Browser, type Page } from 'playwright-core'
import { decodeFunctionData, encodeFunctionResult, multicall3Abi, toHex, type Hex } from 'viem'

import { appKeys } from '#config/storageKeys/app.ts'
import { keepNewWallet, unlock } from '#e2e/newWallet.ts'
import { findBrowser } from '#tools/browser.ts'
import { createWorld } from '#world/world.ts'

const CONTACTS = 2000
const TOKENS = 300
/** A person notices a longer one. */
const MOST_MS = 100

const TOKENS_OF_BASE = /blockscout\/base.*token-balances/
const AGGREGATE = '0x82ad56cb'
const DECIMALS = '0x313ce567'

/** The longest task of the page's main thread, in the time that it had a core, so that other programs don't count. */
export async function bench() {
  const dist = resolve(process.env['APP_FOLDER'] ?? 'dist/local')
  if (!existsSync(dist)) {
    console.log(`Long lists need a built app: npm run build -- ${dist} local`)
    return {}
  }
  const [world, browser] = await Promise.all([
    createWorld(),
    findBrowser().then((found) => chromium.launch(found)),
  ])
  const { origin } = await world.listen({ dist })
  const page = await browser.newPage({ viewport: { width: 390, height: 844 }, reducedMotion: 'reduce' })
  await page.goto(`${origin}/terms`)
  await keepNewWallet(page)
  await knowsMany(page)
  await holdsMany(page)
  const press = (name: string) => page.getByRole('button', { name, exact: true }).first().click()
  const result = {
    [`open a home with ${TOKENS} tokens: the longest task, of ${MOST_MS} ms`]: await longest(
      browser,
      page,
      async () => {
        await page.goto(origin)
        const found = page.waitForResponse(TOKENS_OF_BASE)
        await unlock(page)
        await found
        // Then balances are read, and rows drawn.
        await page.waitForTimeout(5000)
      },
    ),
    [`show ${CONTACTS} contacts: the same`]: await longest(browser, page, () => press('Friends')),
    'search them: the same': await longest(browser, page, () =>
      page.getByRole('textbox').first().fill('friend 19'),
    ),
  }
  await browser.close()
  world.close()
  return result
}

/** In milliseconds of processor time, over `MOST_MS`. */
async function longest(browser: Browser, page: Page, act: () => Promise<unknown>): Promise<number> {
  await browser.startTracing(page, { categories: ['toplevel'] })
  await act()
  await page.waitForTimeout(500)
  const { traceEvents } = JSON.parse(String(await browser.stopTracing())) as { traceEvents: TraceEvent[] }
  const placeOf = ({ pid, tid }: TraceEvent) => `${pid} ${tid}`
  const main = new Set(traceEvents.filter(({ args }) => args?.name === 'CrRendererMain').map(placeOf))
  const tasks = traceEvents.filter((event) => event.name.endsWith('RunTask') && main.has(placeOf(event)))
  return Math.max(...tasks.map(({ tdur = 0 }) => tdur / 1000)) / MOST_MS
}

interface TraceEvent {
  name: string
  pid: number
  tid: number
  /** Microseconds on a core. */
  tdur?: number
  args?: { name?: unknown }
}

async function knowsMany(page: Page): Promise<void> {
  const contacts = Array.from({ length: CONTACTS }, (_, at) => ({
    id: `c${at + 1}`,
    label: `Friend ${at}`,
    address: `0x${String(at).padStart(40, '1')}`,
    kind: 'evm',
    createdAt: 1,
  }))
  await page.evaluate(([key, value]) => localStorage.setItem(key, value), [
    appKeys.addressBook,
    JSON.stringify(contacts),
  ] as const)
}

/** An explorer that knows many tokens on Base, and nodes that find one of each. */
async function holdsMany(page: Page): Promise<void> {
  const tokens = Array.from({ length: TOKENS }, (_, at) => ({
    token: {
      type: 'ERC-20',
      address: `0x${String(at).padStart(40, '2')}`,
      symbol: `TOKEN${at}`,
      decimals: '18',
    },
    value: '1',
  }))
  await page.route(TOKENS_OF_BASE, (route) => route.fulfill({ json: tokens }))
  await page.route(/rpc\/base|x\/base-/, async (route) => {
    const { id, params } = route.request().postDataJSON() as { id: number; params: [{ data?: Hex }] }
    const data = params[0]?.data
    if (!data?.startsWith(AGGREGATE)) return route.fallback()
    const { args } = decodeFunctionData({ abi: multicall3Abi, data })
    const calls = Array.isArray(args?.[0]) ? args[0] : []
    const results = calls.map(({ callData }) => ({
      success: true,
      returnData: toHex(callData === DECIMALS ? 18n : 10n ** 18n, { size: 32 }),
    }))
    const result = encodeFunctionResult({ abi: multicall3Abi, functionName: 'aggregate3', result: results })
    return route.fulfill({ json: { jsonrpc: '2.0', id, result } })
  })
}
