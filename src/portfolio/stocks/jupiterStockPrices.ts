import { market } from '#config/deployment/market.ts'
import { asNumber, asRecord, asText } from '#lib/asValue.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { inBatches } from '#portfolio/market/inBatches.ts'

/** Dividends and splits change how many shares one token stands for, not the token balance. */
export interface StockPrice {
  perShare: number
  /** Dollars for one whole token. */
  perUnit: number
  /** Shares per token, now. */
  multiplier: number
}

const MOST_MINTS = 50

/** By mint. Never rejects: what isn't known is missing. */
export async function jupiterStockPrices(
  mints: readonly string[],
  fetch: Fetch,
): Promise<Map<string, StockPrice>> {
  const ask = async (batch: readonly string[]) => {
    const url = `${market.jupiterData}/price/v3?ids=${batch.join(',')}`
    const answer = asRecord(await fetchJson(url, { fetch }))
    return batch.flatMap((mint) => {
      const price = priceOf(asRecord(answer[mint]))
      return price ? [[mint, price] as const] : []
    })
  }
  return new Map((await inBatches(mints, ask, MOST_MINTS)).flat())
}

function priceOf(entry: Record<string, unknown>): StockPrice | undefined {
  const perShare = positive(entry['usdPrice'])
  if (perShare === undefined) return undefined
  const scaling = asRecord(entry['scaledUiConfig'])
  const hasChanged = Date.parse(asText(scaling['newMultiplierEffectiveAt'])) <= Date.now()
  const changed = hasChanged ? positive(scaling['newMultiplier']) : undefined
  const multiplier = changed ?? positive(scaling['multiplier']) ?? 1
  return { perShare, multiplier, perUnit: positive(scaling['usdPricePrescaled']) ?? perShare * multiplier }
}

function positive(value: unknown): number | undefined {
  const number = asNumber(value)
  return number !== null && number > 0 ? number : undefined
}
