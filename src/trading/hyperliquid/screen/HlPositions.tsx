import { toast } from '#app/ui/toast.ts'
import { UserError } from '#lib/UserError.ts'
import { cancelOrder, placeOrders } from '#trading/hyperliquid/client/exchange.ts'
import type { HlOpenOrder } from '#trading/hyperliquid/client/reads.ts'
import type { HlPosition } from '#trading/hyperliquid/core/account.ts'
import { symbolOf } from '#trading/hyperliquid/core/markets.ts'
import { closingOrder } from '#trading/hyperliquid/core/orders.ts'
import { priceText, sizeText } from '#trading/perps/screen/figures.ts'
import { PerpPositionCard } from '#trading/perps/screen/PerpPositionCard.tsx'
import { PositionList } from '#trading/perps/screen/PositionList.tsx'
import { usePerpsT } from '#trading/perps/texts.ts'

import { useHyperliquidT } from './texts.ts'
import type { Hyperliquid } from './useHyperliquid.ts'

export function HlPositions({
  hl: { trader, desk, view, orders, hasAllOrders, outage, marketOf, priceOf },
}: {
  hl: Hyperliquid
}) {
  const t = useHyperliquidT()
  const perps = usePerpsT()
  const { busy } = desk.action

  const close = (position: HlPosition) => {
    const { coin, symbol } = position
    desk.run(perps('status.closing', { symbol }), async ({ warn }) => {
      const market = marketOf(coin)
      if (!market || priceOf(coin) <= 0) throw new UserError(perps('err.noPrice'))
      const [{ filled } = {}] = await placeOrders(trader, [closingOrder(market, position, priceOf(coin))])
      if (!filled) return
      if (filled.totalSz < position.size)
        warn(t('hl.partlyClosed', { symbol, size: sizeText(filled.totalSz) }))
      else toast(t('hl.toast.closed', { symbol, price: priceText(filled.avgPx) }), 'positive', 5000)
    })
  }
  const cancel = ({ coin, oid }: HlOpenOrder) =>
    desk.run(perps('status.cancelling'), async () => {
      const market = marketOf(coin)
      if (!market) throw new UserError(t('hl.err.noMarket'))
      await cancelOrder(trader, market.asset, oid)
    })

  return (
    <PositionList
      cards={view?.positions.map((position) => (
        <PerpPositionCard
          key={position.coin}
          position={position}
          mode={position.isolated ? 'isolated' : 'cross'}
          mark={priceOf(position.coin)}
          fundingUsd={-position.fundingSinceOpen}
          stale={outage !== undefined}
          disabled={busy}
          onClose={() => close(position)}
        />
      ))}
      orders={orders.map((order) => ({
        id: order.oid,
        symbol: symbolOf(order.coin),
        isBuy: order.isBuy,
        size: order.sz,
        type: order.isTrigger ? order.orderType : perps('orders.limit'),
        price: order.isTrigger ? order.triggerPx : order.limitPx,
        closes: order.reduceOnly,
        cancel: () => cancel(order),
      }))}
      ordersNote={hasAllOrders ? undefined : t('hl.unread.orders')}
      disabled={busy}
    />
  )
}
