/// <reference lib="dom" />
import { existsSync } from 'node:fs'
import { resolve } from 'node:path'

import { chromium, type Browser, type Page } from 'playwright-core'
import { decodeFunctionData, encodeFunctionResult, multicall3Abi, toHex, type Hex } from 'viem'

import { appKeys } from '#config/storageKeys/app.ts'
import { keepNewWallet, unlock } from '#e2e/newWallet.ts'
import { keepSettings } from '#e2e/withSettings.ts'
import { mailSealStore } from '#keyring/mail/storeSigners.ts'
import type { SignerContext } from '#keyring/worker/context.ts'
import { OpenWallet } from '#keyring/worker/OpenWallet.ts'
import { utf8ToHex } from '#lib/encoding/utf8Hex.ts'
import { findBrowser } from '#tools/browser.ts'
import { createWorld } from '#world/world.ts'

const CONTACTS = 2000
const TOKENS = 300
const MESSAGES = 2000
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
  const words = await keepNewWallet(page)
  await knowsMany(page)
  await hasWrittenMuch(page, words)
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
    [`open a conversation of ${MESSAGES} messages: the same`]: await longest(browser, page, async () => {
      await page.getByText(`Message ${MESSAGES - 1}`).click()
      await page.locator('.z-bubble').last().waitFor()
    }),
    'scroll back in it: the same': await longest(browser, page, async () => {
      for (let portion = 0; portion < 5; portion++) await press('Earlier messages')
    }),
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
    address: `0x1${String(at).padStart(39, '0')}`,
    kind: 'evm',
    createdAt: 1,
  }))
  await page.evaluate(([key, value]) => localStorage.setItem(key, value), [
    appKeys.addressBook,
    JSON.stringify(contacts),
  ] as const)
}

async function hasWrittenMuch(page: Page, words: readonly string[]): Promise<void> {
  const seeds = [{ id: 'w1', name: 'Wallet', mnemonic: words.join(' '), accountIndices: [0] }]
  const wallet = await OpenWallet.open({ version: 1, seeds, importedKeys: [], createdAt: 0 })
  const id = wallet.accounts()[0]?.id ?? ''
  const context = { borrow: wallet.borrow.bind(wallet) } as SignerContext
  const [contactKey, sessionId] = [`0x${'3'.repeat(40)}`, `0x${'4'.repeat(64)}`]
  const contact = {
    key: contactKey,
    mailAddress: contactKey,
    displayName: 'Ann',
    source: 'handle',
    addedAt: 1,
  }
  const thread = {
    sessionId,
    contactKey,
    session: '0x',
    rotation: 0,
    role: 'b',
    epoch: 1,
    unread: 0,
    preview: `Message ${MESSAGES - 1}`,
    lastMessageAt: MESSAGES * 60_000,
    lastReceivedAt: 1,
    previous: [],
    pending: {},
    outbox: [],
  }
  const messages = Array.from({ length: MESSAGES }, (_, at) => ({
    id: `m${at}`,
    sessionId,
    direction: at % 3 ? 'in' : 'out',
    status: 'posted',
    timestamp: at * 60_000,
    body: `Message ${at}, which says as much as people say. `.repeat(3),
  }))
  const records = { contacts: [contact], threads: [thread], [`m-${sessionId.slice(2, 26)}`]: messages }
  const sealed = Object.entries(records).map(async ([name, content]) => [
    `${appKeys.accountStore}${id}:${name}`,
    await mailSealStore(context, id, name, utf8ToHex(JSON.stringify(content))),
  ])
  await page.evaluate(
    (entries) =>
      new Promise((resolve) => {
        const opening = indexedDB.open('zelvar')
        opening.onsuccess = () => {
          const writing = opening.result.transaction('kv', 'readwrite')
          for (const [key, value] of entries) writing.objectStore('kv').put(value, key)
          writing.oncomplete = () => resolve(opening.result.close())
        }
      }),
    await Promise.all(sealed),
  )
  await keepSettings(page, { mail: { onboarded: { [`${id}/0`]: '1' } } })
}

/** An explorer that knows many tokens on Base, and nodes that find one of each. */
async function holdsMany(page: Page): Promise<void> {
  const tokens = Array.from({ length: TOKENS }, (_, at) => ({
    token: {
      type: 'ERC-20',
      address: `0x2${String(at).padStart(39, '0')}`,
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
