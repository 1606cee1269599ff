import { starknet } from '#config/deployment/starknet.ts'
import { normalizeStarknetAddr, sameStarknetAddr } from '#core/chains/starknet/starknetAddressText.ts'
import { asList, asRecord } from '#lib/asValue.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

/** Dollar prices by address in normal form. A token without one is left out. */
export async function getStarknetPrices(
  addresses: readonly string[],
  fetch: Fetch = serviceFetch.market,
): Promise<Map<string, number>> {
  const prices = new Map<string, number>()
  if (addresses.length === 0) return prices
  const rows = await fetchJson(`${starknet.prices}/v3/tokens/prices`, { fetch, body: { tokens: addresses } })
  for (const { address, starknetMarket, globalMarket } of asList(rows).map(asRecord)) {
    const asked = addresses.find((one) => sameStarknetAddr(one, address))
    const usd = asRecord(starknetMarket)['usd'] ?? asRecord(globalMarket)['usd']
    if (asked && typeof usd === 'number' && usd > 0 && usd < Infinity)
      prices.set(normalizeStarknetAddr(asked), usd)
  }
  return prices
}
