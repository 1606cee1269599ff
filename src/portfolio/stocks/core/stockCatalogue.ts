import type { StockToken } from './stockTokens.ts'

export const STOCK_VENUES = ['All', 'xStocks', 'Ondo', 'Backpack', 'Pre-IPO', 'Robinhood'] as const

export type StockVenue = (typeof STOCK_VENUES)[number]

export const STOCK_CHAIN_LABELS: Readonly<Record<StockToken['chainId'], string>> = {
  solana: 'Solana',
  monad: 'Monad · Kuru',
  robinhood: 'Robinhood Chain',
}

const ISSUER_TINTS: Readonly<Record<string, string>> = {
  xStocks: '#14f195',
  Ondo: '#7aa2ff',
  'Backpack Securities': '#e33e3f',
  PreStocks: '#f5a524',
  Tessera: '#c084fc',
  Shift: '#9ca3af',
  Robinhood: '#00c805',
}

const usualIssuer = ({ chainId }: StockToken) => (chainId === 'robinhood' ? 'Robinhood' : 'xStocks')

export const stockIssuer = (stock: StockToken): string => stock.issuer ?? usualIssuer(stock)

export const stockTint = (stock: StockToken): string | undefined =>
  ISSUER_TINTS[stockIssuer(stock)] ?? ISSUER_TINTS[usualIssuer(stock)]

/** A to Z. A stock without a market is found by a search only. */
export function browseStocks(stocks: readonly StockToken[], venue: StockVenue, text: string): StockToken[] {
  const isSearch = text.trim() !== ''
  return stocks
    .filter((stock) => (isSearch ? isNamed(stock, text) : stock.live !== false) && isAt(stock, venue))
    .toSorted((a, b) => byTicker(a, b) || stockIssuer(a).localeCompare(stockIssuer(b)))
}

/** A to Z, and those without a market last. */
export function searchStocks(stocks: readonly StockToken[], text: string): StockToken[] {
  return stocks
    .filter((stock) => isNamed(stock, text))
    .toSorted((a, b) => Number(a.live === false) - Number(b.live === false) || byTicker(a, b))
}

const byTicker = (a: StockToken, b: StockToken) => a.underlying.localeCompare(b.underlying)

function isNamed({ underlying, symbol, name }: StockToken, text: string): boolean {
  const wanted = text.trim().toLowerCase()
  return [underlying, symbol, name].some((word) => word.toLowerCase().includes(wanted))
}

function isAt(stock: StockToken, venue: StockVenue): boolean {
  if (venue === 'All') return true
  if (venue === 'Pre-IPO') return stock.kind === 'pre-ipo'
  return stockIssuer(stock) === (venue === 'Backpack' ? 'Backpack Securities' : venue)
}
