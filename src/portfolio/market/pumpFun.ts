// The launchpad on Solana: coins that trade on a bonding curve before they have a pool.

import { launchpads } from '#config/deployment/launchpads.ts'
import { asNumber, asRecord, asText } from '#lib/asValue.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

/** A coin as the launchpad tells it, in its own words. What it doesn't say is left out. */
export interface PumpFunCoin {
  mint: string
  name: string
  symbol: string
  image_uri: string | null
  /** It has left the curve. */
  complete: boolean
  raydium_pool: string | null
  usd_market_cap?: number
  /** In base units: every coin has 6 decimals. */
  total_supply?: number
  /** In milliseconds since 1970. */
  created_timestamp?: number
  twitter?: string
  telegram?: string
  website?: string
}

const DECIMALS = 6

/** Null for a mint that the launchpad doesn't know, and when it doesn't answer. */
export async function fetchPumpFunCoin(
  mint: string,
  fetch: Fetch = serviceFetch.market,
): Promise<PumpFunCoin | null> {
  try {
    return parseCoin(mint, await fetchJson(`${launchpads.pumpFun}/coins/${mint}`, { fetch }))
  } catch {
    return null
  }
}

/** In dollars for one whole coin. */
export function pumpFunPrice({ usd_market_cap: value, total_supply: supply }: PumpFunCoin): number | null {
  return value && supply ? value / (supply / 10 ** DECIMALS) : null
}

function parseCoin(mint: string, answer: unknown): PumpFunCoin | null {
  const coin = asRecord(answer)
  const symbol = asText(coin['symbol'])
  if (coin['mint'] !== mint || !symbol) return null
  const numbers = ['usd_market_cap', 'total_supply', 'created_timestamp'].flatMap((field) => {
    const value = asNumber(coin[field])
    return value !== null && value > 0 ? [[field, value]] : []
  })
  const links = ['twitter', 'telegram', 'website'].flatMap((field) => {
    const link = asText(coin[field])
    return link ? [[field, link]] : []
  })
  return {
    mint,
    symbol,
    name: asText(coin['name']) || symbol,
    image_uri: asText(coin['image_uri']) || null,
    complete: coin['complete'] === true,
    raydium_pool: asText(coin['raydium_pool']) || null,
    ...Object.fromEntries([...numbers, ...links]),
  }
}
