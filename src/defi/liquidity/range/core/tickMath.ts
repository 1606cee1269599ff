export const MIN_TICK = -887272
export const MAX_TICK = 887272
export const Q96 = 1n << 96n
export const Q128 = 1n << 128n
const MAX_UINT256 = (1n << 256n) - 1n

export interface TickRange {
  readonly tickLower: number
  readonly tickUpper: number
}

/** Below its range a position holds only token0, above it only token1. */
export type RangeStatus = 'below' | 'in-range' | 'above'

/** For each bit of a tick, 1 / √1.0001 to the power of that bit's value, in Q128. */
const TICK_MULTIPLIERS = [
  0xfffcb933bd6fad37aa2d162d1a594001n,
  0xfff97272373d413259a46990580e213an,
  0xfff2e50f5f656932ef12357cf3c7fdccn,
  0xffe5caca7e10e4e61c3624eaa0941cd0n,
  0xffcb9843d60f6159c9db58835c926644n,
  0xff973b41fa98c081472e6896dfb254c0n,
  0xff2ea16466c96a3843ec78b326b52861n,
  0xfe5dee046a99a2a811c461f1969c3053n,
  0xfcbe86c7900a88aedcffc83b479aa3a4n,
  0xf987a7253ac413176f2b074cf7815e54n,
  0xf3392b0822b70005940c7a398e4b70f3n,
  0xe7159475a2c29b7443b29c7fa6e889d9n,
  0xd097f3bdfd2022b8845ad8f792aa5825n,
  0xa9f746462d870fdf8a65dc1f90e061e5n,
  0x70d869a156d2a1b890bb3df62baf32f7n,
  0x31be135f97d08fd981231505542fcfa6n,
  0x9aa508b5b7a84e1c677de54f3e99bc9n,
  0x5d6af8dedb81196699c329225ee604n,
  0x2216e584f5fa1ea926041bedfe98n,
  0x48a170391f7dc42444e8fa2n,
]

/** √(1.0001^tick) in Q96, bit for bit as the pool has it. */
export function sqrtPriceAtTick(tick: number): bigint {
  if (!Number.isInteger(tick) || tick < MIN_TICK || tick > MAX_TICK)
    throw new RangeError('Tick out of range.')
  const size = Math.abs(tick)
  const inverse = TICK_MULTIPLIERS.reduce(
    (ratio, multiplier, bit) => (size & (1 << bit) ? (ratio * multiplier) >> 128n : ratio),
    Q128,
  )
  const ratio = tick > 0 ? MAX_UINT256 / inverse : inverse
  return (ratio + (1n << 32n) - 1n) >> 32n
}

export function fullRangeTicks(spacing: number): TickRange {
  const tickUpper = Math.floor(MAX_TICK / spacing) * spacing
  return { tickLower: -tickUpper, tickUpper }
}

/** The narrowest usable range that holds the prices within `band` (0.15 for ±15%) of a tick. */
export function bandRangeTicks(tick: number, band: number, spacing: number): TickRange {
  if (!(band > 0)) throw new RangeError('Band must be wider than 0%.')
  const full = fullRangeTicks(spacing)
  const spacingsAt = (factor: number) => (tick + Math.log(factor) / Math.log(1.0001)) / spacing
  const tickLower = Math.max(full.tickLower, Math.floor(spacingsAt(Math.max(1e-9, 1 - band))) * spacing)
  const tickUpper = Math.min(full.tickUpper, Math.ceil(spacingsAt(1 + band)) * spacing)
  if (tickLower < tickUpper) return { tickLower, tickUpper }
  // At the very ends, the last spacing that can still be used.
  const start = Math.min(
    Math.max(Math.floor(tick / spacing) * spacing, full.tickLower),
    full.tickUpper - spacing,
  )
  return { tickLower: start, tickUpper: start + spacing }
}

/** The price of one whole token0, in token1. */
export const priceAtTick = (tick: number, decimals0: number, decimals1: number): number =>
  1.0001 ** tick * 10 ** (decimals0 - decimals1)

export const priceFromSqrt = (sqrtPriceX96: bigint, decimals0: number, decimals1: number): number =>
  (Number(sqrtPriceX96) / Number(Q96)) ** 2 * 10 ** (decimals0 - decimals1)

export function rangeStatus(tick: number, { tickLower, tickUpper }: TickRange): RangeStatus {
  if (tick < tickLower) return 'below'
  return tick >= tickUpper ? 'above' : 'in-range'
}
