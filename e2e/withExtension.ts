/// <reference lib="dom" />
// Two ways to the same journey: a full Chromium loads the package, and any other gets a stand-in for its runtime.
import { mkdir, mkdtemp, rm, writeFile, cp } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'

import { unzipSync } from 'fflate'
import { type BrowserContext, type Page, chromium } from 'playwright-core'
import { onTestFinished } from 'vitest'

import { CHAINS } from '#core/chains/chains.ts'
import { askNode } from '#extension/background/askNode.ts'
import { type Records, createDesk } from '#extension/background/desk.ts'
import { findBrowser } from '#tools/browser.ts'
import { extensionScript, packExtension } from '#tools/extension.ts'
import { type World, type WorldOptions, createWorld } from '#world/world.ts'

import { visit } from './visit.ts'

interface WithExtension {
  world: World
  context: BrowserContext
  /** Where the extension's own pages are. */
  home: string
}

const browser = await findBrowser()

/** The Chromium that comes with the packages has no extension system. */
export const hasFullChromium = !browser.executablePath.includes('node_modules')

/** Packs the built app, unpacks it as a person would and loads it. */
export async function loadExtension(options: WorldOptions): Promise<WithExtension> {
  const folder = await mkdtemp(join(tmpdir(), 'zelvar-extension-'))
  const world = await createWorld(options)
  let context: BrowserContext | undefined
  onTestFinished(async () => {
    await context?.close()
    await rm(folder, { recursive: true })
    world.close()
  })
  const [site, unpacked] = [join(folder, 'site'), join(folder, 'unpacked')]
  await cp(process.env['APP_FOLDER'] ?? 'dist/local', site, { recursive: true })
  const { origin } = await world.listen({ dist: site })
  await packExtension({ site, profile: 'local', origin, builtAt: new Date().toISOString() })
  const download = new Uint8Array(await (await fetch(`${origin}/zelvar-extension.zip`)).arrayBuffer())
  for (const [path, content] of Object.entries(unzipSync(download))) {
    await mkdir(dirname(join(unpacked, path)), { recursive: true })
    await writeFile(join(unpacked, path), content)
  }
  context = await chromium.launchPersistentContext('', {
    ...browser,
    ignoreDefaultArgs: ['--disable-extensions'],
    args: [
      ...browser.args,
      `--load-extension=${unpacked}`,
      '--host-resolver-rules=MAP * ~NOTFOUND, EXCLUDE localhost',
    ],
    viewport: { width: 390, height: 844 },
    locale: 'en-US',
    reducedMotion: 'reduce',
  })
  context.setDefaultTimeout(60_000)
  const background = context.serviceWorkers()[0] ?? (await context.waitForEvent('serviceworker'))
  return { world, context, home: background.url().replace('/background.js', '') }
}

/** The real providers, bridge and desk. Pages of the world count as the extension's own, https pages as sites. */
export async function pretendExtension(options: WorldOptions): Promise<WithExtension> {
  const { world, context, origin: home } = await visit({ ...options, path: '/terms' })
  const records: Records = { sites: {}, pending: [] }
  const session = new Map<string, unknown>()
  const pages: Page[] = []
  const deliver = (page: Page | undefined, message: object) => {
    page?.evaluate(`chrome.deliver?.(${JSON.stringify(message)})`).catch(() => undefined)
  }
  const desk = createDesk({
    read: async (name) => structuredClone(records[name]),
    write: async (name, value) => (records[name] = value),
    networks: async () => CHAINS,
    askNode: (...call) => askNode(...call, world.fetch),
    openWindow: async (path) => {
      const page = await context.newPage()
      const id = pages.push(page) - 1
      page.on('close', () => void desk.windowClosed(id))
      await page.exposeFunction('close', () => void page.close())
      await page.goto(`${home}/${path}`, { waitUntil: 'commit' })
      return id
    },
    raiseWindow: async (id) => {
      await pages[id]?.bringToFront()
      return pages[id]?.isClosed() === false
    },
    closeWindow: async (id) => pages[id]?.close(),
    tell: ({ tabId }, message) => deliver(pages[tabId], { message }),
    emit: async (message, origin) => {
      for (const page of context.pages()) deliver(page, { message, origin })
    },
  })
  await context.exposeBinding('toBackground', ({ page, frame }, message: Record<string, unknown>) => {
    const { origin } = new URL(frame.url())
    if (origin === home) return desk.fromWallet(message)
    const tabId = pages.push(page) - 1
    const documentId = String(tabId)
    // A page that is left can't reach the binding any more.
    for (const left of ['close', 'framenavigated'] as const)
      page.once(left as 'close', () => void desk.pageGone(documentId))
    return desk.fromSite({ origin, tabId, documentId }, String(message['text']))
  })
  await context.exposeFunction('sessionGet', (key: string) => ({ [key]: session.get(key) }))
  await context.exposeFunction('sessionSet', (values: object) => {
    for (const [key, value] of Object.entries(values)) session.set(key, value)
  })
  await context.addInitScript(`globalThis.chrome = {
    runtime: {
      id: 'stand-in',
      getManifest: () => ({ version: '0.0.1' }),
      sendMessage: (message) => toBackground(message),
      onMessage: { addListener: (listener) => { chrome.deliver = listener } },
    },
    storage: {
      session: {
        get: (key) => sessionGet(key),
        set: (values) => sessionSet(values),
        remove: (key) => sessionSet({ [key]: undefined }),
      },
    },
  }`)
  for (const name of ['bridge', 'provider'] as const) {
    const script = await extensionScript(name, { profile: 'local', origin: home })
    await context.addInitScript(`if (location.protocol === 'https:') { ${script} }`)
  }
  return { world, context, home }
}
