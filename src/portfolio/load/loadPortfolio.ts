import { enabledNetworks } from '#app/settings/networks.ts'
import { useSettingsStore, type Settings } from '#app/settings/settings.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { withTimeout } from '#lib/withTimeout.ts'
import { isNativeMirrorToken } from '#core/chains/evm/nativeMirrors.ts'
import type { Portfolio, PortfolioToken } from '#portfolio/core/portfolio.ts'
import { weightedChange } from '#portfolio/core/weightedChange.ts'
import type { MajorTokens } from '#portfolio/market/majorTokens.ts'
import { DexScreenerPrices } from '#portfolio/market/prices.ts'
import { tokenSearchDueSince } from '#portfolio/searchTokensAnew.ts'

import { loadNetworkRows, type NetworkLoad } from './loadNetworkRows.ts'
import { PAGE_SOURCES, type Sources } from './sources.ts'
import { withoutJumps } from './withoutJumps.ts'

export interface LoadOptions {
  /** Network ids; all networks that are switched on by default. */
  only?: readonly string[]
  /** Read like those of the wallet's own lists, whether or not an explorer names them. */
  alsoTokens?: readonly PortfolioToken[] | undefined
  /** The last load: what it knew stands in for what can't be read now. */
  previous?: Portfolio | undefined
  /** Gets what is known so far, a few times while networks still answer. */
  onProgress?: (portfolio: Portfolio) => void
}

export type Owner = Pick<WalletAccount, 'evmAddress' | 'solanaAddress'>

const MAJORS_MS = 8000
/** Explorers allow few questions, and a balance is read without them. */
const SEARCH_EVERY_MS = 10 * 60_000
const PROGRESS_EVERY_MS = 250
/** An empty first picture would say that there is no money, so the networks get this long to say more. */
const EMPTY_MS = 2500

/** A network that fails is one of its `chainErrors`. */
export function loadPortfolio(account: Owner, options?: LoadOptions): Promise<Portfolio> {
  return gatherPortfolio(account, useSettingsStore.getState(), PAGE_SOURCES, options)
}

export async function gatherPortfolio(
  account: Owner,
  settings: Settings,
  sources: Sources,
  { only, alsoTokens = [], previous, onProgress }: LoadOptions = {},
): Promise<Portfolio> {
  const { privacyMode, etherscanApiKey } = settings
  const networks = enabledNetworks(settings).filter(({ id }) => only?.includes(id) ?? true)
  const majors: Promise<MajorTokens> = privacyMode
    ? Promise.resolve(new Map())
    : withTimeout(sources.majors(sources.market), MAJORS_MS, new Map()).then((told) =>
        withoutJumps(told, previous, new DexScreenerPrices(sources.market)),
      )
  // Whoever opens the page anew may have been paid meanwhile.
  const searchedSince = Math.max(Date.now() - SEARCH_EVERY_MS, performance.timeOrigin, tokenSearchDueSince())
  const searchedAt = (id: string) => previous?.searchedAt?.[id] ?? 0
  const wasRefused = (id: string) => previous?.unsearched?.includes(id) === true
  const lastRows = (id: string) =>
    previous?.rows.filter(
      ({ chainId, token }) => chainId === id && !isNativeMirrorToken(id, token.address),
    ) ?? []
  const withGaps = new Set([
    ...(previous?.chainErrors ?? []).filter(({ hasGaps }) => hasGaps).map(({ chainId }) => chainId),
    ...(previous?.pendingChains ?? []),
  ])
  // Who was silent a minute ago still is, until they answer.
  const lastErrors = new Map(
    (previous && previous.fetchedAt > performance.timeOrigin ? previous.chainErrors : []).map(
      ({ chainId, ...error }) => [chainId, error],
    ),
  )
  const loads = new Map<string, NetworkLoad>(
    networks.map(({ id }) => [id, { rows: () => lastRows(id), ...lastErrors.get(id) }]),
  )
  const pending = new Set(loads.keys())

  const startedAt = Date.now()
  const tell = () => {
    const picture = portfolioOf(loads, previous?.settlementUsd ?? NO_PRICES)
    const isWorthIt = picture.rows.some(({ raw }) => raw > 0n) || Date.now() - startedAt >= EMPTY_MS
    if (!previous && !isWorthIt) return
    const { fetchedAt = startedAt, searchedAt = {}, unsearched = [] } = previous ?? {}
    onProgress?.({ ...picture, pendingChains: [...pending], fetchedAt, searchedAt, unsearched })
  }
  const telling = onProgress && setInterval(tell, PROGRESS_EVERY_MS)
  try {
    await Promise.all(
      networks.map(async (chain) => {
        const onRead = (load: NetworkLoad) => {
          loads.set(chain.id, chain.userAdded ? { ...load, name: chain.name } : load)
          pending.delete(chain.id)
        }
        const load = await loadNetworkRows(chain, account, {
          privacyMode,
          etherscanApiKey,
          majors,
          alsoTokens: alsoTokens.filter(({ chainId }) => chainId === chain.id),
          search:
            searchedAt(chain.id) < searchedSince &&
            (searchedAt(chain.id) > 0 && !wasRefused(chain.id) ? 'again' : 'first'),
          lastRows: lastRows(chain.id),
          lastReadAt: previous?.fetchedAt ?? 0,
          lastIsWhole: lastRows(chain.id).length > 0 && !withGaps.has(chain.id),
          sources,
          onRead,
        })
        onRead(load)
      }),
    )
  } finally {
    clearInterval(telling)
  }
  const fetchedAt = Date.now()
  /**
   * The next load makes up for a refusal. Whoever refuses that as well is left alone for as long as others, unless the nodes
   * are silent, too: then the connection is to blame.
   */
  const isSearched = ([id, { search, error }]: [string, NetworkLoad]) =>
    search === 'done' || search === 'uncovered' || (search === 'refused' && wasRefused(id) && !error)
  /** Where nobody can ever look, it is said only to those who have something there. */
  const isUnsearched = ([id, { search, rows }]: [string, NetworkLoad]) =>
    search === undefined
      ? wasRefused(id) && !privacyMode
      : search === 'refused' || (search === 'uncovered' && rows().some(({ raw }) => raw > 0n))
  const searched = [...loads].filter(isSearched).map(([id]) => [id, fetchedAt] as const)
  const lost = [...loads].filter(([, { search }]) => search === 'lost').map(([id]) => [id, 0] as const)
  return {
    ...portfolioOf(loads, homePrices(await majors)),
    fetchedAt,
    searchedAt: { ...previous?.searchedAt, ...Object.fromEntries([...searched, ...lost]) },
    unsearched: [...loads].filter(isUnsearched).map(([id]) => id),
  }
}

type HomePrices = Portfolio['settlementUsd']

const NO_PRICES: HomePrices = { MON: null, SOL: null, ETH: null, BNB: null, USDT0: 1 }

function homePrices(majors: MajorTokens): HomePrices {
  const priceOf = (symbol: string) => majors.get(symbol)?.price ?? null
  return { MON: priceOf('MON'), SOL: priceOf('SOL'), ETH: priceOf('ETH'), BNB: priceOf('BNB'), USDT0: 1 }
}

function portfolioOf(
  loads: ReadonlyMap<string, NetworkLoad>,
  settlementUsd: HomePrices,
): Omit<Portfolio, 'fetchedAt'> {
  const rows = [...loads.values()]
    .flatMap((load) => load.rows())
    .toSorted((a, b) => (b.usd ?? 0) - (a.usd ?? 0) || b.ui - a.ui)
  return {
    rows,
    totalUsd: rows.reduce((sum, { usd }) => sum + (usd ?? 0), 0),
    totalChange24h: weightedChange(rows, 'change24h'),
    totalChange7d: weightedChange(rows, 'change7d'),
    totalChange30d: weightedChange(rows, 'change30d'),
    settlementUsd,
    pricedEverything: rows.every(({ usd, ui }) => usd !== null || ui === 0),
    chainErrors: [...loads].flatMap(([chainId, { error, hasGaps, name }]) =>
      error ? { chainId, error, ...(hasGaps && { hasGaps }), ...(name && { name }) } : [],
    ),
  }
}
