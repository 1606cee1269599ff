import { market } from '#config/deployment/market.ts'
import { asRecord } from '#lib/asValue.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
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
    return readRows(chainId, { data: included }, Date.now()).flatMap((row) => toldPair(row) ?? [])
  })
}
