/*
 * Builds the list of markets from the venue's metadata, then picks and sorts from it for display.
 * `marketsOf` joins two parallel lists by position into markets and a map of their figures by
 * `coin`; the choosing functions take both together and look the volume up in the map. The
 * position also gives the asset number that orders carry, so it must be that of the venue's full
 * list.
 */
import { isDecimals } from '#lib/amounts/isDecimals.ts'
import { asList, asNumber, asRecord, asText } from '#lib/asValue.ts'
import { percentChange } from '#trading/perps/core/perpMaths.ts'

export const HL_CLASSES = ['stock', 'index', 'commodity', 'fx', 'crypto'] as const

export type HlClass = (typeof HL_CLASSES)[number]

export interface HlMarket {
  /** The venue's name for it: "BTC", "xyz:TSLA". */
  readonly coin: string
  readonly symbol: string
  readonly dex: string
  /**
   * The number that orders, cancels and leverage changes name the market by, from `assetId`.
   */
  readonly asset: number
  readonly szDecimals: number
  readonly maxLeverage: number
  readonly onlyIsolated: boolean
  readonly cls: HlClass | 'other'
}

export interface HlMarketCtx {
  readonly mark: number
  readonly mid: number
  readonly prevDay: number
  readonly funding: number
  readonly dayVolumeUsd: number
}

export interface HlMarkets {
  readonly markets: readonly HlMarket[]
  readonly ctxs: ReadonlyMap<string, HlMarketCtx>
}

const CATEGORIES: Readonly<Record<HlClass, readonly string[]>> = {
  stock: ['stocks', 'stock', 'preipo'],
  index: ['indices', 'index'],
  commodity: ['commodities', 'commodity'],
  fx: ['fx'],
  crypto: ['crypto'],
}

export function assetClassOf(category: string | undefined, dex: string): HlMarket['cls'] {
  // A category that is absent or unknown matches no class, and the exchange decides: 'Stocks'
  // gives 'stock' anywhere, while no category gives 'crypto' on the main exchange and 'other' on
  // 'xyz'.
  const word = category?.toLowerCase() ?? ''
  return HL_CLASSES.find((cls) => CATEGORIES[cls].includes(word)) ?? (dex === '' ? 'crypto' : 'other')
}

/**
 * Index 3 is 3 on the main exchange and 110003 on exchange 1.
 */
export const assetId = (dexIndex: number, index: number): number =>
  dexIndex === 0 ? index : 100_000 + dexIndex * 10_000 + index

/**
 * "xyz:TSLA" gives "TSLA". Without a colon `indexOf` is -1, so the slice starts at 0 and "BTC"
 * stays whole.
 */
export const symbolOf = (coin: string): string => coin.slice(coin.indexOf(':') + 1)

/** Delisted markets are left out, and still count in the numbering. */
export function marketsOf(
  dex: string,
  dexIndex: number,
  answer: { universe: unknown; ctxs: unknown },
  categories: ReadonlyMap<string, string>,
): HlMarkets {
  const markets: HlMarket[] = []
  const ctxs = new Map<string, HlMarketCtx>()
  for (const [index, entry] of asList(answer.universe).entries()) {
    const { name, szDecimals, maxLeverage, onlyIsolated, marginMode, isDelisted } = asRecord(entry)
    const coin = asText(name)
    const ctx = ctxOf(asList(answer.ctxs)[index])
    // `index` comes from the full list, so skipping doesn't shift what follows: with entry 1
    // delisted, entry 2 of the main exchange is still asset 2. A market without a context has a
    // mark of 0 and is left out as well.
    if (isDelisted || ctx.mark <= 0 || coin === '' || !isDecimals(szDecimals)) continue
    ctxs.set(coin, ctx)
    markets.push({
      coin,
      symbol: symbolOf(coin),
      dex,
      asset: assetId(dexIndex, index),
      szDecimals,
      maxLeverage: asNumber(maxLeverage) ?? 0,
      onlyIsolated: onlyIsolated === true || marginMode === 'noCross' || marginMode === 'strictIsolated',
      cls: assetClassOf(categories.get(coin), dex),
    })
  }
  return { markets, ctxs }
}

function ctxOf(answer: unknown): HlMarketCtx {
  const figure = (name: string) => asNumber(asRecord(answer)[name]) ?? 0
  // A figure that can't be read is 0, and a mid of 0 is replaced by the mark price.
  return {
    mark: figure('markPx'),
    mid: figure('midPx') || figure('markPx'),
    prevDay: figure('prevDayPx'),
    funding: figure('funding'),
    dayVolumeUsd: figure('dayNtlVlm'),
  }
}

export const change24h = (ctx: HlMarketCtx | undefined) => ctx && percentChange(ctx.mark, ctx.prevDay)

/**
 * Only for display: `cls` stays 'other', so `preselect` doesn't take such a market for a stock.
 */
export const shownClass = ({ cls }: HlMarket): HlClass => (cls === 'other' ? 'stock' : cls)

function byVolume({ markets, ctxs }: HlMarkets): HlMarket[] {
  const volume = ({ coin }: HlMarket) => ctxs.get(coin)?.dayVolumeUsd ?? 0
  return markets.toSorted((a, b) => volume(b) - volume(a))
}

export const isNamed = ({ symbol, coin }: HlMarket, wanted: string): boolean =>
  [symbol, coin].some((name) => name.toUpperCase() === wanted.toUpperCase())

/** The market that was asked for, else the busiest stock. */
export function preselect(all: HlMarkets, wanted = ''): HlMarket | undefined {
  // Without a match or a stock the first market is taken, and undefined comes back only for an
  // empty list.
  return (
    all.markets.find((market) => isNamed(market, wanted)) ??
    byVolume(all).find(({ cls }) => cls === 'stock') ??
    all.markets[0]
  )
}

const MOST_ROWS = 40

/** A search looks through every class. */
export function listedMarkets(all: HlMarkets, cls: HlClass, search: string): HlMarket[] {
  const wanted = search.trim().toUpperCase()
  // The cut comes last, so the rows are the busiest of those that match. A search looks at part of
  // the symbol and not at the exchange's prefix: "sl" finds "xyz:TSLA", "xyz" doesn't. A search of
  // blanks counts as none.
  return byVolume(all)
    .filter((market) => (wanted ? market.symbol.toUpperCase().includes(wanted) : shownClass(market) === cls))
    .slice(0, MOST_ROWS)
}
