import { DAY } from '#world/clock.ts'
import type { Market } from '#world/market/table.ts'

import type { Listed } from './Account.ts'

/** A market at the world's price for `symbol`; `usd` is for those that the table lacks. */
export function listed(
  market: Market,
  symbol: string,
  maxLeverage: number,
  sizeDecimals: number,
  usd = 1,
): Listed {
  const at = (ms: number) => Number((market.usd(symbol, ms) ?? usd).toPrecision(5))
  return {
    symbol,
    maxLeverage,
    sizeDecimals,
    price: () => at(market.now()),
    dayAgo: () => at(market.now() - DAY),
  }
}

export const usdText = (usd: number): string => usd.toFixed(6)
