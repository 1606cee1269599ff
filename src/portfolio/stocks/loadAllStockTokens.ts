import { assetKey } from '#core/chains/nativeToken.ts'

import { STOCK_TOKENS, type StockToken } from './core/stockTokens.ts'

let loading: Promise<readonly StockToken[]> | undefined

/** The curated stocks and the longer Solana list, loaded once. A failed load is tried again by the next call. */
export function loadAllStockTokens(): Promise<readonly StockToken[]> {
  loading ??= import('./core/solanaStockTokens.ts').then(
    ({ SOLANA_STOCK_TOKENS }) => joinStocks([...STOCK_TOKENS, ...SOLANA_STOCK_TOKENS]),
    (error: unknown) => {
      loading = undefined
      throw error
    },
  )
  return loading
}

/** A later record of the same token only fills in what the earlier one lacks. */
function joinStocks(stocks: readonly StockToken[]): StockToken[] {
  const joined = new Map<string, StockToken>()
  for (const stock of stocks) {
    const key = assetKey(stock.chainId, stock.address)
    joined.set(key, { ...stock, ...joined.get(key) })
  }
  return Array.from(joined.values(), (stock) =>
    stock.chainId === 'robinhood' && !stock.issuer ? { ...stock, issuer: 'Robinhood', live: true } : stock,
  )
}
