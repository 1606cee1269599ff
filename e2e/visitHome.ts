import type { Locator } from 'playwright-core'
import { vi } from 'vitest'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { World } from '#world/world.ts'

import { accountOf } from './accountOf.ts'
import { watchDrawnText } from './drawnText.ts'
import { keepNewWallet, PASSWORD } from './newWallet.ts'
import { visit, type Visit, type VisitOptions } from './visit.ts'
import { keepSettings } from './withSettings.ts'

export const POWER = { uiMode: 'power', layout: { id: 'classic' } }

export interface HomeOptions extends VisitOptions {
  /** How many accounts the wallet has; the first is open. */
  accounts?: number
  /** The phrase of an earlier visit: its wallet, on a new phone. */
  words?: readonly string[]
  /** What the wallet holds before it opens: `({ evmAddress }) => [['monad', evmAddress, '250', 'USDC']]`. */
  holds?: (account: WalletAccount) => readonly Readonly<Parameters<World['fund']>>[]
  /** As somebody who chose them earlier. */
  settings?: Record<string, unknown>
  /** Runs before the app first starts: prices, faults, routes, init scripts, the page's clock. */
  before?: (home: Home) => unknown
}

export interface Home extends Visit {
  account: WalletAccount
  words: string[]
}

/** Where a feature's journey begins: an open wallet with its money and its settings, after one start of the app. */
export async function visitHome({
  accounts,
  words: phrase,
  holds,
  settings,
  before,
  ...options
}: HomeOptions = {}): Promise<Home> {
  // A page without a script, so that the profile is complete before the app first reads it.
  const visitor = await visit({ ...options, path: '/terms' })
  const { page, world, origin } = visitor
  const words = await keepNewWallet(page, accounts, phrase)
  const [account] = await Promise.all([accountOf(words), settings && keepSettings(page, settings)])
  const home = { ...visitor, account, words }
  await before?.(home)
  // By its type and not its label, which depends on the language.
  const password = page.locator('input[type=password]')
  const open = async () => {
    await page.goto(origin + (options.path ?? '/'))
    await watchDrawnText(page)
    await appears(password)
  }
  await Promise.all([open(), ...(holds?.(account) ?? []).map((money) => world.fund(...money))])
  await password.fill(PASSWORD)
  await password.press('Enter')
  await appears(page.locator('.z-total'))
  return home
}

/** A locator's own waiting looks only twice a second once the first quarter of a second is over. */
const appears = (what: Locator) =>
  vi.waitUntil(() => what.first().isVisible(), { interval: 25, timeout: 60_000 })
