import {
  type Address,
  encodeAbiParameters,
  getAddress,
  type Hex,
  keccak256,
  parseAbiParameters,
  zeroAddress,
} from 'viem'

import type { TickRange } from './tickMath.ts'
import { POOL_KEY } from './v4Abi.ts'

export interface PoolKey {
  readonly currency0: Address
  readonly currency1: Address
  /** In hundredths of a basis point. */
  readonly fee: number
  readonly tickSpacing: number
  readonly hooks: Address
}

export const V4_FEE_TIERS = [
  { fee: 100, tickSpacing: 1 },
  { fee: 500, tickSpacing: 10 },
  { fee: 3000, tickSpacing: 60 },
  { fee: 10_000, tickSpacing: 200 },
] as const

/** Each token is an address or "native". Pools with a hook are never looked for. */
export function makePoolKey(a: string, b: string, tier: Pick<PoolKey, 'fee' | 'tickSpacing'>): PoolKey {
  const [one, other] = [currencyOf(a), currencyOf(b)]
  const [currency0, currency1] = BigInt(one) < BigInt(other) ? [one, other] : [other, one]
  return { currency0, currency1, ...tier, hooks: zeroAddress }
}

const currencyOf = (token: string): Address => (token === 'native' ? zeroAddress : getAddress(token))

export const poolIdOf = (key: PoolKey): Hex =>
  keccak256(encodeAbiParameters(parseAbiParameters(POOL_KEY), [key]))

/** The position manager packs a position's ticks above one byte of flags. */
export function ticksOfInfo(info: bigint): TickRange {
  const tickAt = (bit: bigint) => Number(BigInt.asIntN(24, info >> bit))
  return { tickLower: tickAt(8n), tickUpper: tickAt(32n) }
}
