import { UserError } from '#lib/UserError.ts'
import type { HelloTradeConnection } from '#trading/hellotrade/client/HelloTradeConnection.ts'
import type { HelloTradeOrder } from '#trading/hellotrade/core/markets.ts'

import { helloT as t } from './texts.ts'

export function connected<Thing>(thing: Thing | undefined): Thing {
  if (!thing) throw new UserError(t('hello.err.notConnected'))
  return thing
}

/** An order that the venue answered and turned down is a failure too. */
export async function sendOrder(connection: HelloTradeConnection, order: HelloTradeOrder) {
  const reply = await connection.placeOrder(order)
  if (reply.orderStatus === 'Rejected') throw new UserError(t('hello.err.notFilled'))
  return reply
}
