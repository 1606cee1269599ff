import { market } from '#config/deployment/market.ts'
import { asNumber } from '#lib/asValue.ts'
import { fetchJson, type HttpOptions } from '#lib/http/fetchJson.ts'
import { knownSymbol } from '#portfolio/core/knownSymbol.ts'
import { GECKOTERMINAL_NETWORKS } from '#portfolio/market/serviceNetworks.ts'
import { networkOf, readPools } from '#portfolio/pools/core/poolResources.ts'

import { placeholderDecimals, searchChainName, type TokenSearchResult } from './core/tokenSearchResult.ts'

/** The base token of each pool that matches a text or an address: one token may come several times. */
export async function searchGeckoTerminal(
  query: string,
  options: Pick<HttpOptions, 'fetch' | 'signal'>,
): Promise<TokenSearchResult[]> {
  const path = `/api/v2/search/pools?query=${encodeURIComponent(query)}&include=base_token`
  const pools = readPools(await fetchJson(`${market.geckoTerminal}${path}`, options))
  return pools.flatMap(({ id, attributes, baseToken, quoteTokenId }) => {
    const [chainId] =
      Object.entries(GECKOTERMINAL_NETWORKS).find(([, network]) => network === networkOf(id)) ?? []
    if (!chainId || !baseToken?.address || !baseToken.symbol) return []
    const { address, symbol, name, decimals, imageUrl } = baseToken
    const isMoney = knownSymbol(chainId, quoteTokenId.slice(networkOf(id).length + 1)) !== undefined
    return {
      chainId,
      chainName: searchChainName(chainId),
      address,
      symbol,
      name: name || symbol,
      decimals: decimals ?? placeholderDecimals(chainId),
      decimalsTrusted: decimals !== null,
      priceUsd: null,
      uncheckedPrice: asNumber(attributes['base_token_price_usd']),
      // A pool against a stranger's token is as deep as its maker says.
      liquidityUsd: (isMoney && asNumber(attributes['reserve_in_usd'])) || 0,
      source: 'geckoterminal',
      ...(imageUrl && { logoUrl: imageUrl }),
    }
  })
}
