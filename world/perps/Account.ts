/** A market as both venues' ledgers need it. */
export interface Listed {
  symbol: string
  maxLeverage: number
  sizeDecimals: number
  /**
   * Called afresh at each use, so a position, a limit check and a liquidation see the price of
   * that moment.
   */
  price: () => number
  dayAgo: () => number
}

export interface Order {
  id: number
  market: Listed
  isBuy: boolean
  /** Infinity closes whatever is open. */
  size: number
  /**
   * The worst price accepted: a buy fills at or below it, a sell at or above it.
   */
  limit: number
  reduceOnly: boolean
  trigger?: { price: number; kind: 'tp' | 'sl' }
  /** The resting entry that has to fill first. */
  after?: number
  atMs: number
}

export interface Fill {
  market: Listed
  isBuy: boolean
  size: number
  price: number
}

/**
 * Both venues map these through a Record, so a new reason won't compile until each has a text for
 * it.
 */
export type Refused = 'noMatch' | 'noMargin' | 'notReducing'

/**
 * A share of the traded value, charged on liquidations too: 2 units at 100 cost 0.1.
 */
const TAKER_FEE = 0.0005

/** One trader's margin account. The other side of every trade is the market table, with any size at its price. */
export class Account {
  /**
   * Holds realised money only. Opening a position takes just the fee from it; the margin stays in
   * here and is subtracted in free.
   */
  cash = 0
  orders: Order[] = []
  /**
   * Keyed by object identity, so callers must pass the same market objects that their venue
   * listed.
   */
  readonly leverages = new Map<Listed, { value: number; isolated: boolean }>()
  /**
   * Size is signed, above zero for a long and below for a short. A size of zero is never kept,
   * because #fill deletes the entry instead.
   */
  readonly #open = new Map<Listed, { size: number; entry: number }>()
  readonly #nonces = new Set<string>()

  /** False for a nonce that was used before. */
  takeNonce(nonce: number | string): boolean {
    // The left size is read before the add. A repeated nonce leaves the set as it was, so the
    // sizes are equal and the result is false. Through String, 5 and '5' count as the same nonce.
    return this.#nonces.size < this.#nonces.add(String(nonce)).size
  }

  leverageOn(market: Listed) {
    return this.leverages.get(market) ?? { value: market.maxLeverage, isolated: false }
  }

  get positions() {
    return [...this.#open].map(([market, { size, entry }]) => {
      const { value: leverage, isolated } = this.leverageOn(market)
      const margin = (Math.abs(size) * entry) / leverage
      // Half the margin rate at the highest leverage: 40 gives 1/80, or 1.25% of the position's
      // value.
      const maintenance = 1 / (2 * market.maxLeverage)
      const backing = isolated ? margin : this.#backingBeside(market)
      // Solves for the price at which backing plus profit equals the maintenance margin. An
      // isolated long of 2 from 100 at leverage 10, with a maximum of 10, has backing 20 and gives
      // (200 - 20) / (2 - 0.1), about 94.74. The same short gives about 104.76.
      const liquidation = (size * entry - backing) / (size - Math.abs(size) * maintenance)
      const price = market.price()
      const pnl = size * (price - entry)
      return {
        market,
        size,
        entry,
        leverage,
        isolated,
        margin,
        pnl,
        notional: Math.abs(size) * price,
        liquidation,
      }
    })
  }

  /** What the other positions leave for a cross one. */
  #backingBeside(market: Listed): number {
    // The market itself is skipped because its own profit is already in the liquidation formula.
    // Isolated positions lock their margin away; cross ones add their profit, less their
    // maintenance.
    let backing = this.cash
    for (const [other, { size, entry }] of this.#open) {
      if (other === market) continue
      const { value, isolated } = this.leverageOn(other)
      const [price, amount] = [other.price(), Math.abs(size)]
      if (isolated) backing -= (amount * entry) / value
      else backing += size * (price - entry) - (amount * price) / (2 * other.maxLeverage)
    }
    return backing
  }

  get equity(): number {
    return this.positions.reduce((sum, { pnl }) => sum + pnl, this.cash)
  }

  /**
   * Losses count at once, gains only when realised. With cash 100 and margin 30, a profit of 10
   * leaves 70 and a loss of 10 leaves 60.
   */
  get free(): number {
    return Math.max(
      0,
      this.positions.reduce((sum, { pnl, margin }) => sum + Math.min(0, pnl) - margin, this.cash),
    )
  }

  /** Fills all of the order now, or nothing. */
  take({ market, isBuy, size: wanted, limit, reduceOnly }: Order): Fill | Refused {
    const price = market.price()
    const side = isBuy ? 1 : -1
    // The part of an opposite position that this order could close: 3 for a sell against a long of
    // 3, and 0 for a buy.
    const reducible = Math.max(0, -side * (this.#open.get(market)?.size ?? 0))
    if (reduceOnly && reducible === 0) return 'notReducing'
    if (side * (limit - price) < 0) return 'noMatch'
    // This cap is what turns an infinite size into the open size. Without reduceOnly it stays
    // infinite and ends as noMargin.
    const size = reduceOnly ? Math.min(wanted, reducible) : wanted
    // Only the part that opens something new needs margin. Selling 5 at 100 against a long of 3 at
    // leverage 10 needs 20; a pure reduction is never refused here.
    if (((size - reducible) * price) / this.leverageOn(market).value > this.free) return 'noMargin'
    return this.#fill({ market, isBuy, size, price })
  }

  /** Fills the orders that prices have reached, then liquidates what is beyond saving. */
  settle(): { filled: Fill[]; liquidated: Listed[] } {
    const filled: Fill[] = []
    // The loop walks the array as it was at the start, while fills replace this.orders. The
    // includes check skips an order that an earlier fill in this pass has dropped.
    for (const order of this.orders) {
      if (!this.orders.includes(order) || !this.#isDue(order)) continue
      const fill = this.take(order)
      // Only a plain order out of reach keeps resting. A due trigger gets one attempt and is
      // removed even when refused.
      if (fill === 'noMatch' && !order.trigger) continue
      this.orders = this.orders.filter((one) => one !== order)
      if (typeof fill !== 'string') filled.push(fill)
    }
    // The sign of size makes one test serve both sides: a long is lost at or below its liquidation
    // price, a short at or above it. The list is complete before anything closes, so one closing
    // can't change the verdict on another.
    const lost = this.positions.filter(
      ({ market, size, liquidation }) => size * (market.price() - liquidation) <= 0,
    )
    for (const { market, size, liquidation } of lost)
      this.#fill({ market, isBuy: size < 0, size: Math.abs(size), price: liquidation })
    return { filled, liquidated: lost.map(({ market }) => market) }
  }

  /** Whether there was such an order. Those that waited for it go too. */
  cancel(id: number): boolean {
    const before = this.orders.length
    this.orders = this.orders.filter((order) => order.id !== id && order.after !== id)
    return this.orders.length < before
  }

  #isDue({ trigger, after, isBuy, market }: Order): boolean {
    if (!trigger) return true
    if (this.orders.some(({ id }) => id === after)) return false
    // A sell take-profit and a buy stop wait for a rise, the other two for a fall: a sell with
    // 'tp' at 110 fires from 110 up, one with 'sl' at 90 from 90 down.
    const firesAbove = isBuy === (trigger.kind === 'sl')
    return firesAbove ? market.price() >= trigger.price : market.price() <= trigger.price
  }

  /**
   * Does no checks of its own: take has made them, and a liquidation must go through regardless.
   */
  #fill(fill: Fill): Fill {
    const { market, price } = fill
    const change = fill.isBuy ? fill.size : -fill.size
    const { size: before, entry } = this.#open.get(market) ?? { size: 0, entry: price }
    // Rounding to the lot size removes floating-point residue, which would otherwise keep the zero
    // test below from seeing a closed position.
    const size = Number((before + change).toFixed(market.sizeDecimals))
    const closed = before * change < 0 ? Math.min(Math.abs(before), fill.size) : 0
    // Buying back a short of 2 from 100 at 90 realises 20, less a fee of 0.09.
    this.cash += closed * Math.sign(before) * (price - entry) - fill.size * price * TAKER_FEE
    // What stays open keeps its entry and what is added enters at the fill price. A long of 1 at
    // 100 plus 1 at 110 averages 105; selling 3 at 120 from a long of 1 leaves a short of 2 from
    // 120.
    const kept = Math.abs(before) - closed
    if (size === 0) {
      this.#open.delete(market)
      this.orders = this.orders.filter((order) => order.market !== market || !order.reduceOnly)
    } else
      this.#open.set(market, { size, entry: (kept * entry + (fill.size - closed) * price) / Math.abs(size) })
    return fill
  }
}

/** Accounts by address, made when they are first named. */
export function createAccounts() {
  const all = new Map<string, Account>()
  // Lower-casing lets differently written addresses reach one account. Even a lookup creates it.
  const of = (address: string): Account => {
    const account = all.get(address.toLowerCase()) ?? new Account()
    all.set(address.toLowerCase(), account)
    return account
  }
  return { all, of }
}
