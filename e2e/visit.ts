import { existsSync } from 'node:fs'
import { join, resolve } from 'node:path'

import { chromium, type Browser, type BrowserContext, type Page } from 'playwright-core'
import { onTestFinished } from 'vitest'

import { DEAD_HOSTS, findBrowser } from '#tools/browser.ts'
import { createWorld, type World, type WorldOptions } from '#world/world.ts'

export interface VisitOptions extends WorldOptions {
  /** A second person: another profile in the world of that visit. */
  beside?: Visit
  /** Where in the app the visit begins. */
  path?: string
  /** Gives the first tab an authenticator that agrees to everything. A passkey made in it is known to no other tab. */
  passkey?: boolean
  /** Lets the app keep its files for a time without a network. Elsewhere that takes half of a journey's time. */
  keepsFiles?: boolean
  /** Another build than the one named by APP_FOLDER. */
  appFolder?: string
  width?: number
  height?: number
  /** Fingers instead of a mouse. */
  touch?: boolean
  /** Real animations. Without it the browser asks for reduced motion, and nothing has to be waited for. */
  motion?: boolean
  locale?: string
}

export interface Visit {
  world: World
  origin: string
  page: Page
  /** The fresh profile that the page lives in. */
  context: BrowserContext
  /** Another tab of the same profile. */
  tab: (path?: string) => Promise<Page>
}

/** The tests of one worker share a browser, each with a profile of its own. It ends with the worker. */
let launched: Promise<Browser> | undefined

async function sharedBrowser(): Promise<Browser> {
  const browser = await (launched ??= launch()).catch(() => undefined)
  return browser?.isConnected() ? browser : (launched = launch())
}

async function launch(): Promise<Browser> {
  const found = await findBrowser()
  // On a busy machine the browser sometimes dies while it starts, which says nothing about the app.
  return chromium.launch(found).catch(() => chromium.launch(found))
}

/**
 * Opens the built app (the folder named by APP_FOLDER) for one test: a profile and a world that nobody used
 * before. When the test ends it also fails on an uncaught error of a page, on what the content policy refused, on a
 * request to any other host, on a path that the world does not know and on a service that throws.
 */
export async function visit(options: VisitOptions = {}): Promise<Visit> {
  const { path = '/', passkey = false, keepsFiles = false, touch = false } = options
  const { width = 390, height = 844, locale = 'en-US' } = options
  const dist = resolve(options.appFolder ?? process.env['APP_FOLDER'] ?? 'dist/local')
  if (!existsSync(join(dist, 'index.html')))
    throw new Error(`There is no built app in ${dist}: npm run build -- ${dist} local`)

  const problems: string[] = []
  const [world, browser] = await Promise.all([options.beside?.world ?? createWorld(options), sharedBrowser()])
  const { origin } = options.beside ?? (await world.listen({ dist }))
  const context = await browser.newContext({
    viewport: { width, height },
    hasTouch: touch,
    locale,
    reducedMotion: options.motion ? 'no-preference' : 'reduce',
    serviceWorkers: keepsFiles ? 'allow' : 'block',
    // All but our own address, whichever worker asks for it, comes to the world as to a proxy, which notes and refuses it.
    proxy: { server: origin, bypass: [new URL(origin).host, ...DEAD_HOSTS].join(',') },
  })
  onTestFinished(async () => {
    await context.close()
    try {
      if (!options.beside) world.close()
    } catch (error) {
      problems.push((error as Error).message)
    }
    if (problems.length > 0) throw new Error(problems.join('\n'))
  })
  // A busy machine may take its time, but less than the test's own limit, so that a failure names its step.
  context.setDefaultTimeout(60_000)
  context.on('weberror', (error) => problems.push(`Uncaught in the page: ${error.error().message}`))
  context.on('console', (message) => {
    if (message.type() === 'error' && message.text().includes('Content Security Policy'))
      problems.push(message.text())
  })
  const page = await context.newPage()
  if (passkey) await addPasskeyDevice(context, page)
  await page.goto(origin + path)
  return {
    world,
    origin,
    page,
    context,
    tab: async (where = '/') => {
      const other = await context.newPage()
      await other.goto(origin + where)
      return other
    },
  }
}

/** Answers with what makes it find somebody else there from then on. */
export async function addPasskeyDevice(context: BrowserContext, page: Page): Promise<() => Promise<unknown>> {
  const devtools = await context.newCDPSession(page)
  await devtools.send('WebAuthn.enable')
  const { authenticatorId } = await devtools.send('WebAuthn.addVirtualAuthenticator', {
    options: {
      protocol: 'ctap2',
      ctap2Version: 'ctap2_1',
      transport: 'internal',
      hasResidentKey: true,
      hasUserVerification: true,
      isUserVerified: true,
      hasPrf: true,
      hasLargeBlob: true,
      automaticPresenceSimulation: true,
    },
  })
  return () => devtools.send('WebAuthn.setUserVerified', { authenticatorId, isUserVerified: false })
}
