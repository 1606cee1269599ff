import type { BundledToken } from './bundledTokens.ts'

/** Upper-case symbols of the coins that are taken for a dollar where nobody says a price. */
export const HARD_PEGGED: ReadonlySet<string> = new Set([
  'USDC',
  'USDC.N',
  'USDT',
  'USDT0',
  'USDT0.E',
  'GUSDT',
  'WGUSDT',
  'USDG',
  'XDAI',
  'USDB',
  'PUSD',
  'DAI',
  'PYUSD',
  'USDE',
  'USDS',
  'FDUSD',
  'USD1',
  'AUSD',
  'USDBC',
  'USDC.E',
])

export const isPegged = (symbol = ''): boolean => HARD_PEGGED.has(symbol.toUpperCase())

/** The key under which prices are kept for a token: where it is priced, in lower case. */
export function priceKey({ address, priceAddress }: Pick<BundledToken, 'address' | 'priceAddress'>): string {
  return (priceAddress ?? address).toLowerCase()
}

/** Fills gaps in a map of prices, in place: never touches a price that is there. */
export function applyStablecoinFallback(prices: Map<string, number>, tokens: readonly BundledToken[]): void {
  for (const token of tokens) {
    const key = priceKey(token)
    if (!prices.has(key) && isPegged(token.symbol)) prices.set(key, 1)
  }
}
