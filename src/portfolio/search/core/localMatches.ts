import { chainById } from '#core/chains/chains.ts'
import { isSameAsset } from '#core/chains/nativeToken.ts'
import { BUNDLED_TOKENS } from '#portfolio/core/bundledTokens.ts'
import { isPegged } from '#portfolio/core/stablecoins.ts'
import { symbolDisplayName } from '#portfolio/core/symbolDisplayName.ts'
import { stockMeta, type StockToken } from '#portfolio/stocks/core/stockTokens.ts'

import { searchChainName, type SearchHolding, type TokenSearchResult } from './tokenSearchResult.ts'
import { isVerifiedToken } from '#portfolio/core/tokenTrust.ts'

export function holdingMatches(holdings: readonly SearchHolding[], query: string): TokenSearchResult[] {
  const isAt = ({ chainId, address }: SearchHolding) =>
    address !== 'native' && isSameAsset({ chainId, token: address }, { chainId, token: query })
  return holdings
    .filter((holding) => matches(query, holding.symbol, holding.name ?? '') || isAt(holding))
    .map((holding) => ({
      ...listed(holding, holding.name ?? holding.symbol),
      source: 'holdings',
      priceUsd: holding.priceUsd ?? null,
      trusted: isVerifiedToken(holding.chainId, holding.address),
      balanceUi: holding.balanceUi,
      ...(holding.balanceUsd !== undefined && { balanceUsd: holding.balanceUsd }),
    }))
}

export function curatedMatches(query: string): TokenSearchResult[] {
  return BUNDLED_TOKENS.filter(({ chainId, symbol }) => {
    const keywords = isPegged(symbol) ? 'stablecoin dollar' : ''
    return !chainById(chainId)?.testnet && matches(query, symbol, symbolDisplayName(symbol), keywords)
  }).map((token) => ({ ...listed(token, symbolDisplayName(token.symbol)), source: 'bundled', trusted: true }))
}

export function stockMatches(stocks: readonly StockToken[], query: string): TokenSearchResult[] {
  return stocks
    .filter(({ symbol, underlying, name }) => matches(query, symbol, underlying, name))
    .map((stock) => ({
      ...listed(stock, stock.name),
      // The longer Solana list assumes its decimals.
      decimalsTrusted: stockMeta(stock.chainId, stock.address) !== undefined,
      source: 'stocks',
      trusted: true,
      stock: true,
    }))
}

/** Every word of the query occurs in one of the texts. */
function matches(query: string, ...texts: readonly string[]): boolean {
  const known = texts.join(' ').toLowerCase()
  return query
    .toLowerCase()
    .split(/\s+/)
    .every((word) => known.includes(word))
}

function listed(token: Pick<SearchHolding, 'chainId' | 'address' | 'symbol' | 'decimals'>, name: string) {
  const { chainId, address, symbol, decimals } = token
  const chainName = searchChainName(chainId)
  return {
    chainId,
    chainName,
    address,
    symbol,
    name,
    decimals,
    decimalsTrusted: true,
    priceUsd: null,
    liquidityUsd: 0,
  }
}
