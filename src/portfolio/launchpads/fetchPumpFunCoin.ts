import { launchpads } from '#config/deployment/launchpads.ts'
import { market } from '#config/deployment/market.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

import { parsePumpFunCoin, pumpCoinFromJupiter, type PumpFunCoin } from './core/pumpFunCoin.ts'

/** Short enough to leave the second source its turn within a search's time limit. */
const LAUNCHPAD_MS = 4_000

/** Null for a mint that didn't begin on pump.fun; throws when no source answers. */
export async function fetchPumpFunCoin(
  mint: string,
  fetch: Fetch = serviceFetch.market,
): Promise<PumpFunCoin | null> {
  const id = encodeURIComponent(mint)
  try {
    const url = `${launchpads.pumpFun}/coins-v2/${id}`
    // The body is empty for an unknown mint.
    const parse = (text: string): unknown => JSON.parse(text || 'null')
    return parsePumpFunCoin(mint, await fetchJson(url, { fetch, parse, timeoutMs: LAUNCHPAD_MS }))
  } catch {
    // pump.fun refuses cross-origin calls: only the extension and the native shell get through.
    const url = `${market.jupiterData}/tokens/v2/search?query=${id}`
    return pumpCoinFromJupiter(mint, await fetchJson(url, { fetch }))
  }
}
