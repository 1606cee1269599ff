/*
 * Serves two sockets, one for prices and one for signed orders. Both register their connection in
 * venue.wires through join, and a login on the trade socket ties an address to it, which is how
 * venue.tell finds whom to write to. An order passes from answer to place, which compares the
 * frame with its signed message and then fills it through the account or stores it as a trigger.
 * Direct replies go to the asking connection, while execution reports and summaries go to all
 * connections of that owner.
 */
import { parseUnits } from 'viem'

import type { Socket, Wire } from '#world/service.ts'

import type { Fill, Listed, Order, Refused } from './Account.ts'
import { Rejected, type Signature, assertSignedBy, must, same } from './helloTradeSigned.ts'
import type { Venue } from './helloTradeVenue.ts'

const REFUSALS: Record<Refused, string> = {
  noMatch: 'No liquidity within the limit price',
  noMargin: 'Not enough free margin',
  notReducing: 'No position to reduce',
}

export const executed = ({ market, isBuy, size, price }: Fill) => ({
  messageType: 'Executed',
  instrument: market.symbol,
  side: isBuy ? 'Buy' : 'Sell',
  lastFilledQuantity: String(size),
  lastFilledPrice: String(price),
})

function join(venue: Venue, wire: Wire) {
  // Undefined means not logged in. Price connections stay that way, so tell passes them over while
  // dropSockets still closes them.
  venue.wires.set(wire, undefined)
  wire.onClose(() => venue.wires.delete(wire))
  return (frame: object) => wire.send(JSON.stringify(frame))
}

export function marketSocket(venue: Venue): Socket {
  return (wire) => {
    const send = join(venue, wire)
    const watched = new Set<Listed>()
    const tick = (markets: Iterable<Listed>) => {
      for (const { symbol, price, dayAgo } of markets) {
        const status = venue.statuses.get(symbol) ?? 'Trading'
        const data = {
          symbol,
          status,
          markPrice: String(price()),
          openPrice24h: dayAgo(),
          fundingRate: '0.0000125',
        }
        send({ type: 'marketData', channel: 'ticker', data })
      }
    }
    // One timer for each connection, cleared when it closes. With unref it doesn't keep the
    // process alive.
    const timer = setInterval(() => tick(watched), 1000).unref()
    wire.onClose(() => clearInterval(timer))
    return (text) => {
      const {
        type,
        channel,
        symbols = [],
      } = JSON.parse(text) as { type: string; channel: string; symbols?: string[] }
      if (channel === 'instruments') {
        // The id is the position in the list plus one. Signed messages carry the same number, so
        // reordering the markets changes what a signature refers to.
        for (const [at, { symbol, maxLeverage, sizeDecimals }] of venue.markets.entries()) {
          const precisions = { quantityPrecision: sizeDecimals, pricePrecision: 2 }
          send({
            type: 'marketData',
            channel,
            data: { id: at + 1, symbol, maxLeverage, ...precisions, activityStatus: 'ACTIVE' },
          })
        }
      }
      const named = venue.markets.filter(({ symbol }) => symbols.includes(symbol))
      // Any type other than 'subscribe' removes the markets.
      for (const market of named) watched[type === 'subscribe' ? 'add' : 'delete'](market)
      // Sends a first price at once instead of leaving the client to wait for the timer.
      if (type === 'subscribe') tick(named)
    }
  }
}

interface Frame {
  type: string
  signature: Signature
  traderOrderId?: number
  orderId?: number
  instrument: string
  side: string
  orderType: string
  quantity: string | null
  limitPrice: string
  stopPrice: string | null
  reduceOnly?: boolean
  closePosition?: boolean
}

export function tradeSocket(venue: Venue): Socket {
  // Outside the function for each connection, so ids are unique across all of them. A refused
  // order can use one up, which leaves gaps.
  let lastOrderId = 500

  async function logIn(wire: Wire, { sig, payload }: Signature) {
    const { owner, time, expires } = JSON.parse(payload) as { owner: string; time: number; expires: number }
    await assertSignedBy(
      owner,
      `Sign in to HelloTrade\nWallet: ${owner}\nTime: ${time}\nExpires: ${expires}`,
      sig,
    )
    must(venue.invited.has(owner.toLowerCase()), 'This wallet has no access')
    // The connection may have closed during the await above. Setting it without this test would
    // put back an entry that nothing removes.
    if (venue.wires.has(wire)) venue.wires.set(wire, owner.toLowerCase())
    return { type: 'authenticateSuccess' }
  }

  async function place(owner: string, frame: Frame) {
    const { signer, message, account } = await venue.accept('Order', frame.signature)
    const market = venue.markets[Number(message['market']) - 1]
    // The frame travels beside the signed message, so both have to name the same market, and the
    // signer has to be the one logged in here.
    must(same(signer, owner) && market?.symbol === frame.instrument, 'Order does not match its signature')
    const isBuy = frame.side === 'Buy'
    const reduceOnly = frame.reduceOnly === true
    // The position in this list goes into the signed flags, so its order is fixed. An unknown type
    // gives -1 and negative flags, which a uint256 can't hold.
    const type = ['Limit', 'StopLimit', 'StopLoss', 'TakeProfit'].indexOf(frame.orderType)
    // Rebuilds the signed numbers from the frame. Selling '1.5' with three size decimals gives
    // -1500, and a StopLoss that closes the position and only reduces has flags 2 * 8 + 4 + 2 =
    // 22.
    const asFramed = {
      size: parseUnits(frame.quantity ?? '0', market.sizeDecimals) * (isBuy ? 1n : -1n),
      limitPrice: parseUnits(frame.limitPrice, 8),
      flags: type * 8 + (frame.closePosition ? 4 : 0) + (reduceOnly ? 2 : 0),
    }
    // Values are compared as texts, so the payload must carry these three as strings.
    must(
      Object.entries(asFramed).every(([name, value]) => String(value) === message[name]),
      'Order does not match its signature',
    )
    // A market is listed in statuses only when it isn't trading.
    must(!venue.statuses.has(market.symbol), 'Market is not trading')
    // take cuts Infinity down to the open size, whatever that is when the order fires.
    const size = frame.closePosition ? Infinity : Number(frame.quantity)
    const order: Order = {
      id: ++lastOrderId,
      market,
      isBuy,
      size,
      limit: Number(frame.limitPrice),
      reduceOnly,
      atMs: Date.now(),
    }
    const reply = { type: 'orderPlaced', traderOrderId: frame.traderOrderId, orderId: order.id }
    // An order with a stop price isn't tried now. It waits in account.orders until settle finds
    // its price reached.
    if (frame.stopPrice !== null) {
      must(!venue.refusesTriggers, 'Too many trigger orders')
      account.orders.push({
        ...order,
        trigger: { price: Number(frame.stopPrice), kind: frame.orderType === 'TakeProfit' ? 'tp' : 'sl' },
      })
      return { ...reply, orderStatus: 'New' }
    }
    // Without a stop price an order fills at once or is refused; none is left resting.
    const fill = account.take(order)
    if (typeof fill === 'string') throw new Rejected(REFUSALS[fill])
    // Sent before the return, so the execution report reaches the client ahead of the orderPlaced
    // reply.
    venue.tell(owner, { ...executed(fill), traderOrderId: frame.traderOrderId })
    return { ...reply, orderStatus: 'Filled' }
  }

  async function cancel(owner: string, { signature, orderId, instrument }: Frame) {
    const { signer, message, account } = await venue.accept('OrderCancel', signature)
    // The id comes from the signed message. The signer is compared first, so a mismatch stops
    // before anything is cancelled.
    must(same(signer, owner) && account.cancel(Number(message['orderId'])), 'Unknown order')
    venue.tell(owner, { messageType: 'Cancelled', instrument, cancelReason: 'UserRequested' })
    return { type: 'orderCanceled', orderId }
  }

  return (wire) => {
    const send = join(venue, wire)
    const answer = async (frame: Frame) => {
      if (frame.type === 'authenticate') return logIn(wire, frame.signature)
      if (frame.type === 'logout') return undefined
      const owner = venue.wires.get(wire)
      // Everything below needs a login; the branches above work without one.
      must(owner, 'Not authenticated')
      if (frame.type === 'placeOrder') return place(owner, frame)
      if (frame.type === 'cancelOrder') return cancel(owner, frame)
      // tell returns nothing, so the summary it sends is the only response.
      return frame.type === 'subscribeAccountSummary' ? venue.tell(owner) : undefined
    }
    return async (text) => {
      const frame = JSON.parse(text) as Frame
      // Refusals become an error frame with the client's own ids, so it can match them to its
      // request. Other errors are passed on.
      const reply = await answer(frame).catch((error: unknown) => {
        if (!(error instanceof Rejected)) throw error
        return {
          type: 'error',
          message: error.message,
          traderOrderId: frame.traderOrderId,
          orderId: frame.orderId,
        }
      })
      // Checked after answer has finished, so the order stands although its reply is withheld. The
      // flag is cleared first and so affects one order only.
      if (frame.type === 'placeOrder' && venue.dropsNextAnswer) {
        venue.dropsNextAnswer = false
        wire.close()
      } else if (reply) send(reply)
    }
  }
}
