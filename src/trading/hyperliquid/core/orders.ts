import { fmtSz } from '#trading/perps/core/perpMaths.ts'
import type { Ticket } from '#trading/perps/core/ticket.ts'

import type { HlPosition } from './account.ts'
import type { HlOrderRequest } from './actions.ts'
import type { HlMarket } from './markets.ts'
import { crossingPx, fmtPx } from './prices.ts'

const MARKET_SLIPPAGE_BPS = 100
/** A stop that doesn't fill is worse than one that fills badly. */
const TRIGGER_SLIPPAGE_BPS = 1000

export const worstFill = ({ szDecimals }: HlMarket, price: number, isBuy: boolean): string =>
  crossingPx(price, isBuy, MARKET_SLIPPAGE_BPS, szDecimals)

/** The entry, then the take-profit and the stop-loss that the ticket has. */
export function ordersOf(market: HlMarket, ticket: Ticket): HlOrderRequest[] {
  const { asset, szDecimals } = market
  const { isLong, size: sz, limitPrice, price } = ticket
  const entry: HlOrderRequest =
    limitPrice > 0
      ? { asset, isBuy: isLong, px: fmtPx(limitPrice, szDecimals), sz, kind: { tif: 'Gtc' } }
      : { asset, isBuy: isLong, px: worstFill(market, price, isLong), sz, kind: { tif: 'Ioc' } }
  const exit = (tpsl: 'tp' | 'sl', trigger: number): HlOrderRequest[] => {
    if (trigger <= 0) return []
    const px = crossingPx(trigger, !isLong, TRIGGER_SLIPPAGE_BPS, szDecimals)
    return [
      {
        asset,
        isBuy: !isLong,
        px,
        sz,
        reduceOnly: true,
        kind: { triggerPx: fmtPx(trigger, szDecimals), tpsl },
      },
    ]
  }
  return [entry, ...exit('tp', ticket.takeProfit), ...exit('sl', ticket.stopLoss)]
}

export function closingOrder(market: HlMarket, { isLong, size }: HlPosition, price: number): HlOrderRequest {
  return {
    asset: market.asset,
    isBuy: !isLong,
    px: worstFill(market, price, !isLong),
    sz: fmtSz(size, market.szDecimals),
    reduceOnly: true,
    kind: { tif: 'Ioc' },
  }
}
