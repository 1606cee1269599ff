import { UserError } from '#lib/UserError.ts'
import { closingOrder, helloTradeMark } from '#trading/hellotrade/core/markets.ts'
import { HELLOTRADE_ORDER_TYPES } from '#trading/hellotrade/core/messages.ts'
import type { HelloTradePosition } from '#trading/hellotrade/core/records.ts'
import { PerpPositionCard } from '#trading/perps/screen/PerpPositionCard.tsx'
import { PositionList } from '#trading/perps/screen/PositionList.tsx'
import { usePerpsT } from '#trading/perps/texts.ts'

import { useTicker } from './feedHooks.ts'
import { connected, sendOrder } from './sendOrder.ts'
import { useHelloT } from './texts.ts'
import type { HelloTrade } from './useHelloTrade.ts'

const marketOf = ({ markets }: HelloTrade, symbol: string) =>
  connected(markets.find((one) => one.symbol === symbol))
const isHeld = ({ desk, connection }: HelloTrade) => desk.action.busy || !connection

export function HelloPositions({ hello }: { hello: HelloTrade }) {
  const t = useHelloT()
  const perps = usePerpsT()
  const typeText = (type: string) => {
    const known = HELLOTRADE_ORDER_TYPES.find((one) => one === type)
    return known ? t(`hello.orders.type.${known}`) : type
  }
  return (
    <PositionList
      cards={hello.summary?.positions.map((position) => (
        <LiveCard key={`${position.symbol} ${position.marginMode}`} hello={hello} position={position} />
      ))}
      orders={hello.orders.map((order) => ({
        id: order.orderId,
        symbol: order.instrument,
        isBuy: order.side === 'Buy',
        size: order.remainingOpenQuantity,
        type: typeText(order.orderType),
        price: order.stopPrice || order.price,
        closes: order.closePosition,
        cancel: () =>
          hello.desk.run(perps('status.cancelling'), async () =>
            connected(hello.connection).cancelOrder(marketOf(hello, order.instrument), order.orderId),
          ),
      }))}
      disabled={isHeld(hello)}
    />
  )
}

function LiveCard({ hello, position }: { hello: HelloTrade; position: HelloTradePosition }) {
  const perps = usePerpsT()
  const { symbol } = position
  const mark = helloTradeMark(useTicker(symbol))
  const close = async () => {
    const connection = connected(hello.connection)
    const market = marketOf(hello, symbol)
    if (mark <= 0) throw new UserError(perps('err.noPrice'))
    await sendOrder(connection, closingOrder(market, position, mark))
  }
  return (
    <PerpPositionCard
      position={position}
      mode={position.marginMode.toLowerCase()}
      mark={mark}
      stale={hello.outage !== undefined || !hello.hasPrices}
      disabled={isHeld(hello)}
      onClose={() => hello.desk.run(perps('status.closing', { symbol }), close)}
    />
  )
}
