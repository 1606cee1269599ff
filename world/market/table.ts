import { type Clock, DAY, HOUR } from '#world/clock.ts'
import { ASSETS, WRAPS, type Asset } from './assets.ts'

/** One table of prices. Every feed shows the same numbers in its own format, so they agree unless a test says otherwise. */
export interface Market {
  now: () => number
  asset: (symbol: string) => Asset | undefined
  byCoin: (coin: string) => Asset | undefined
  /** Dollars for one whole unit; nothing for what has no price. */
  usd: (symbol: string, at?: number) => number | undefined
  /** Percent since that long ago. */
  change: (symbol: string, ms: number) => number
  /** From now on the price stands still at this value. */
  set: (symbol: string, usd: number) => void
  onSet: (listener: () => void) => void
}

export function createMarket({ now }: Clock): Market {
  // Open for an hour: USDC is then a little off one dollar, where the next moment would decide about a limit.
  const opened = now() - HOUR
  const pinned: { symbol: string; at: number; usd: number }[] = []
  const listeners: (() => void)[] = []
  const asset = (symbol: string) => {
    const wanted = (WRAPS[symbol] ?? symbol).toUpperCase()
    return ASSETS.find((one) => one.symbol.toUpperCase() === wanted)
  }
  const usd = (symbol: string, at = now()) => {
    const found = asset(symbol)
    if (!found) return undefined
    return (
      pinned.findLast((one) => one.symbol === found.symbol && one.at <= at)?.usd ?? wander(found, at - opened)
    )
  }
  return {
    now,
    asset,
    byCoin: (coin) => ASSETS.find((one) => one.coin !== '' && one.coin === coin),
    usd,
    change: (symbol, ms) => {
      const before = usd(symbol, now() - ms)
      return before ? ((usd(symbol) ?? before) / before - 1) * 100 : 0
    },
    set: (symbol, value) => {
      const found = asset(symbol)
      if (!found) throw new Error(`nothing called ${symbol} has a price here`)
      pinned.push({ symbol: found.symbol, at: now(), usd: value })
      for (const listener of listeners) listener()
    },
    onSet: (listener) => void listeners.push(listener),
  }
}

/** Smooth waves with a phase from the name. They set out from the table's price, the same on every machine and day. */
function wander({ symbol, usd, swing }: Asset, at: number): number {
  const phase = Buffer.from(symbol).reduce((sum, byte) => (sum * 31 + byte) % 997, 7)
  const wave = (period: number, turn: number) =>
    Math.sin((at / period) * 2 * Math.PI + phase * turn) - Math.sin(phase * turn)
  return (
    usd *
    Math.exp(
      swing *
        (0.6 * wave(23 * DAY, 1) +
          0.3 * wave(3.1 * DAY, 2) +
          0.08 * wave(5.3 * HOUR, 3) +
          0.02 * wave(0.31 * HOUR, 5)),
    )
  )
}
