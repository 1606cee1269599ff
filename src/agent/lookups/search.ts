import { searchAllTokens } from '#agent/marketLibrary.ts'
import { dollars } from '#agent/prompt/figures.ts'
import { sanitizeUntrusted, untrustedBlock } from '#agent/prompt/framing.ts'
import { isSilent } from '#lib/http/serviceFetch.ts'
import type { TokenSearchResult } from '#portfolio/search/core/tokenSearchResult.ts'

import { type Lookup, MARKETS_SILENT } from './lookup.ts'

export const lookUp: Lookup = async ({ query = '' }) => {
  if (isSilent('market')) return MARKETS_SILENT
  const found = await searchAllTokens(query)
  if (found.length === 0) return `No token found for "${query}".`
  return untrustedBlock('token search', found.slice(0, 3).map(line).join('\n'))
}

function line({
  symbol,
  chainName,
  pumpFun,
  nadFun,
  priceUsd,
  liquidityUsd,
  address,
}: TokenSearchResult): string {
  const curve = pumpFun ? ' [pump.fun curve]' : nadFun ? ' [nad.fun]' : ''
  const price = priceUsd ? `$${priceUsd}` : 'no price'
  return `${sanitizeUntrusted(symbol, 40)} (${chainName})${curve}: ${price}, liquidity ${dollars(Math.round(liquidityUsd))}, ${address}`
}
