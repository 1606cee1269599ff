/*
 * Holds the directory of apps the panel shows, one list for Monad and one for NEAR, as plain data.
 * The addresses come from the deployment configuration and the descriptions are text keys, so
 * neither is written out here. The panel keeps the order of the lists, filters them by category
 * and reads `connect` and `nativeSupport` to choose its hints.
 */
import type { PanelId } from '#app/navigation/PanelId.ts'
import { appUrls } from '#config/deployment/apps.ts'

import type { AppsKey } from './texts.ts'

/** In display order. The label of each is the text `apps.category.<id>`. */
export const MONAD_APP_CATEGORIES = ['trade', 'stake', 'lend', 'perps', 'launch', 'nft', 'tools'] as const

/**
 * Derived from the list above, so a new category is added there, and an entry with an unlisted one
 * doesn't compile.
 */
export type AppCategory = (typeof MONAD_APP_CATEGORIES)[number]

export interface AppEntry {
  /**
   * Also the row's React key, so it must be unique within its list. It is shown as it stands,
   * without translation.
   */
  readonly name: string
  readonly url: string
  readonly category: AppCategory
  /**
   * Key of the description, which is translated when the row is drawn. Apps of the same kind share
   * one, as Kintsu and aPriori do.
   */
  readonly blurb: AppsKey
  /** What the wallet itself offers for this app. It is said only where that panel exists. */
  readonly nativeSupport?: { readonly text: AppsKey; readonly panel: PanelId }
  /** How a NEAR app finds wallets. Without it, the person signs in with an account. */
  readonly connect?: 'near-connect' | 'wallet-selector'
}

/**
 * None of these sets `connect`: for Monad the panel picks its hint by the presence of the
 * extension, and doesn't read that field for the toast.
 */
export const MONAD_APPS: readonly AppEntry[] = [
  { name: 'Kuru', url: appUrls.kuru, category: 'trade', blurb: 'blurb.orderBook' },
  { name: 'Uniswap', url: appUrls.uniswap, category: 'trade', blurb: 'blurb.pools' },
  { name: 'Kintsu', url: appUrls.kintsu, category: 'stake', blurb: 'blurb.liquidStaking' },
  { name: 'aPriori', url: appUrls.apriori, category: 'stake', blurb: 'blurb.liquidStaking' },
  { name: 'Curvance', url: appUrls.curvance, category: 'lend', blurb: 'blurb.lending' },
  { name: 'Morpho', url: appUrls.morpho, category: 'lend', blurb: 'blurb.lending' },
  { name: 'Perpl', url: appUrls.perpl, category: 'perps', blurb: 'blurb.perps' },
  {
    name: 'nad.fun',
    url: appUrls.nadFun,
    category: 'launch',
    blurb: 'blurb.launchpad',
    nativeSupport: { text: 'native.buy', panel: 'buyca' },
  },
  { name: 'OpenSea', url: appUrls.openSea, category: 'nft', blurb: 'blurb.nfts' },
  { name: 'MonadVision', url: appUrls.monadVision, category: 'tools', blurb: 'blurb.explorer' },
]

/**
 * An entry without `connect`, such as NearBlocks, gets the toast about signing in with an account.
 * 'near-connect' also earns a tag in the row, which 'wallet-selector' does not.
 */
export const NEAR_APPS: readonly AppEntry[] = [
  {
    name: 'NEAR Intents',
    url: appUrls.nearIntents,
    category: 'trade',
    blurb: 'blurb.intents',
    nativeSupport: { text: 'native.swap', panel: 'intents' },
    connect: 'near-connect',
  },
  { name: 'Rhea', url: appUrls.rheaDex, category: 'trade', blurb: 'blurb.pools', connect: 'wallet-selector' },
  {
    name: 'Meta Pool',
    url: appUrls.metaPool,
    category: 'stake',
    blurb: 'blurb.liquidStaking',
    connect: 'wallet-selector',
  },
  {
    name: 'Rhea Lending',
    url: appUrls.rheaLending,
    category: 'lend',
    blurb: 'blurb.lending',
    connect: 'wallet-selector',
  },
  {
    name: 'meme.cooking',
    url: appUrls.memeCooking,
    category: 'launch',
    blurb: 'blurb.launchpad',
    connect: 'wallet-selector',
  },
  { name: 'NearBlocks', url: appUrls.nearBlocks, category: 'tools', blurb: 'blurb.explorer' },
]
