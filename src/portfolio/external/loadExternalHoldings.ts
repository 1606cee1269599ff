import { groupBy } from '#lib/groupBy.ts'
import { pause } from '#lib/pause.ts'
import { withTimeout } from '#lib/withTimeout.ts'
import type { ExternalHolding } from '#portfolio/core/externalHolding.ts'
import { holdingKey, isNativeCoin } from '#portfolio/core/holdingKey.ts'
import { mergeExternalHoldings } from '#portfolio/core/mergeExternalHoldings.ts'
import { times } from '#portfolio/core/times.ts'
import { getMajorCoinQuotes, type MajorCoinQuotes, nullMajorPrices } from '#portfolio/market/majorCoins.ts'

import { algorandSources } from './algorandSources.ts'
import { coinSources, cosmosSources } from './coinSources.ts'
import type { DraftHolding, Reading, SourceContext } from './holdingSource.ts'
import { nearSources } from './nearSources.ts'
import { starknetSources, tokenSources } from './tokenSources.ts'

export interface ExternalLoad extends Omit<SourceContext, 'quotes'> {
  /** The last list, and when it was read. */
  readonly previous?: readonly ExternalHolding[] | undefined
  readonly previousAt?: number | undefined
  /** Gets what is known so far while a slow source holds the list up. */
  readonly onProgress?: (holdings: ExternalHolding[]) => void
}

const SOURCES = [coinSources, nearSources, cosmosSources, tokenSources, algorandSources, starknetSources]
const EXTERNAL_SOURCE_MS = 12_000
const PROGRESS_MS = 1500
/** Who refuses this soon is asked once more: the next load is minutes away, and an old amount can't be sent. */
const REFUSAL_MS = 3000
const AGAIN_MS = 1000
const NO_QUOTES: MajorCoinQuotes = { prices: nullMajorPrices(), changes: nullMajorPrices() }

/** All sources are asked at once, and no failure escapes. */
export async function loadExternalHoldings({
  previous,
  previousAt,
  onProgress,
  ...context
}: ExternalLoad): Promise<ExternalHolding[]> {
  let known = NO_QUOTES
  const quotes = withTimeout(getMajorCoinQuotes(context.fetch), EXTERNAL_SOURCE_MS, NO_QUOTES).then(
    (answer) => (known = answer),
  )
  const sources = SOURCES.flatMap((sourcesOf) => sourcesOf({ ...context, quotes }))
  const readings = sources.map(({ fallback }) => fallback)
  const list = () => assemble(readings, known, previous, previousAt)
  const wasRead = new Set(previous?.filter(({ amount }) => amount !== null).map(holdingKey))
  // The first time, any of them may have all the money that there is.
  const isLost = ({ rows, unreadBeside = [] }: Reading) =>
    rows.some((row) => row.amount === null && !row.unasked && (!previous || wasRead.has(holdingKey(row)))) ||
    (!previous && unreadBeside.length > 0)
  const progress = onProgress && setInterval(() => onProgress(withoutFailures(list(), previous)), PROGRESS_MS)
  await Promise.all([
    quotes,
    ...sources.map(async ({ read, fallback, limitMs = EXTERNAL_SOURCE_MS }, at) => {
      const startedAt = Date.now()
      const ask = async () => (readings[at] = await withTimeout(read(), limitMs, fallback))
      if (!isLost(await ask()) || Date.now() - startedAt > REFUSAL_MS) return
      await pause(AGAIN_MS)
      await ask()
    }),
  ])
  clearInterval(progress)
  return list()
}

function assemble(
  readings: readonly Reading[],
  quotes: MajorCoinQuotes,
  previous: ExternalLoad['previous'],
  previousAt: number | undefined,
): ExternalHolding[] {
  // A token that two sources list belongs to the first, which knows more about it.
  const drafts = groupBy(
    readings.flatMap(({ rows }) => rows),
    holdingKey,
  )
  const failures = {
    failedLists: new Set(readings.flatMap(({ failedList }) => failedList ?? [])),
    failedRows: new Set(readings.flatMap(({ failedRows }) => failedRows ?? [])),
    pricesFailed: quotes.prices.size === 0,
  }
  const rows = Array.from(drafts.values(), ([first]) => priced(first, quotes))
  const merged = mergeExternalHoldings(rows, previous, failures, previousAt, Date.now())
  const unread = new Set(readings.flatMap(({ unreadBeside = [] }) => unreadBeside))
  const isCoin = (row: ExternalHolding) => row.cosmosChainId !== undefined || isNativeCoin(row, row.symbol)
  return merged.map((row) => {
    if (!unread.has(row.symbol) || !isCoin(row)) return row
    const before = previous?.find((one) => holdingKey(one) === holdingKey(row))
    return { ...row, tokensReadAt: before ? (before.tokensReadAt ?? previousAt ?? 0) : 0 }
  })
}

function priced(
  { pricedAs, usd = null, ...row }: DraftHolding,
  { prices, changes }: MajorCoinQuotes,
): ExternalHolding {
  const price = pricedAs ? times(prices.get(pricedAs.ticker) ?? null, pricedAs.rate) : null
  const worth = (pricedAs && times(row.amount, price)) ?? usd
  // Any other token may only have borrowed a major coin's symbol.
  const followsItsSymbol = pricedAs !== undefined || row.src === 'near-found'
  return {
    ...row,
    usd: Number.isFinite(worth) ? worth : null,
    ...('price' in row && { price }),
    change24h: followsItsSymbol ? (changes.get(row.symbol.toUpperCase()) ?? null) : null,
  }
}

/** Until the load ends, a source that hasn't answered has not failed: its rows stay as they were. */
function withoutFailures(
  rows: readonly ExternalHolding[],
  previous: readonly ExternalHolding[] = [],
): ExternalHolding[] {
  const before = new Map(previous.map((row) => [holdingKey(row), row]))
  return rows.flatMap((row) =>
    row.amount === null || row.staleSince !== undefined ? (before.get(holdingKey(row)) ?? []) : row,
  )
}
