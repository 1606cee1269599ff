import { tradingKeys } from '#config/storageKeys/trading.ts'
import { attempt } from '#lib/attempt.ts'

export const helloTradeLeverageKey = (address: string, symbol: string): string =>
  `${tradingKeys.helloTradeLeverage}${address.toLowerCase()}:${symbol}`

/** The venue can't be asked for a market's leverage, so the last one set from here is remembered. */
export function leverageMemory(address: string, symbol: string) {
  const key = helloTradeLeverageKey(address, symbol)
  return {
    is: (leverage: number) => attempt(() => localStorage.getItem(key)) === String(leverage),
    keep: (leverage: number) => attempt(() => localStorage.setItem(key, String(leverage))),
    forget: () => attempt(() => localStorage.removeItem(key)),
  }
}

export function forgetLeverages(address: string): void {
  const prefix = helloTradeLeverageKey(address, '')
  for (const key of Object.keys(localStorage)) if (key.startsWith(prefix)) localStorage.removeItem(key)
}
