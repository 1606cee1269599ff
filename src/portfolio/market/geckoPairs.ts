import { market } from '#config/deployment/market.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import type { PairToken, ToldPair } from '#portfolio/core/marketPair.ts'
import { readRows } from '#portfolio/pools/core/poolResources.ts'
import { toldPair } from '#portfolio/pools/toldPair.ts'

import { inBatches } from './inBatches.ts'
import { GECKOTERMINAL_NETWORKS } from './serviceNetworks.ts'
import type { PairsOf } from './toldPairs.ts'

/** As GeckoTerminal tells them: it names the deepest pools of each token. */
export const geckoPairs: PairsOf = async (chainId, addresses, fetch) => {
  const network = GECKOTERMINAL_NETWORKS[chainId]
  if (!network) return []
  return inBatches(addresses, async (batch) => {
    const path = `/api/v2/networks/${network}/tokens/multi/${batch.join(',')}?include=top_pools`
    const { data, included } = asRecord(await fetchJson(`${market.geckoTerminal}${path}`, { fetch }))
    if (!Array.isArray(data)) throw new Error('GeckoTerminal named no tokens')
    const listed = new Set(
      data
        .map((token) => asRecord(asRecord(token)['attributes']))
        .filter((token) => token['coingecko_coin_id'])
        .map(({ address }) => asText(address).toLowerCase()),
    )
    return readRows(chainId, { data: included }, Date.now()).flatMap((row) => {
      const pair = toldPair(row)
      return pair ? divided(pair, listed) : []
    })
  })
}

/** Nobody tells the two halves of a pool apart. They are taken for equal only for coins that CoinGecko lists. */
function divided(pair: ToldPair, listed: ReadonlySet<string>): ToldPair {
  const { baseToken, quoteToken, priceUsd, priceNative, liquidityUsd } = pair
  if (!liquidityUsd || !priceUsd || !priceNative) return pair
  const base = liquidityUsd / 2 / priceUsd
  const isListed = ({ address }: PairToken) => listed.has(address.toLowerCase())
  return {
    ...pair,
    // Each half stands behind the price of the other.
    reserves: {
      base: isListed(quoteToken) ? base : null,
      quote: isListed(baseToken) ? base * priceNative : null,
    },
  }
}
