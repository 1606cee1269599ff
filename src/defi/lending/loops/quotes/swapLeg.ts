import type { Address, Hex } from 'viem'

import { PlanError } from '#defi/lending/loops/core/plan/PlanError.ts'
import { asText } from '#lib/asValue.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'

export interface LoopIo {
  readonly fetch: Fetch
  /** The name that Kyberswap knows this app by. */
  readonly clientId?: string
  readonly now?: () => number
  readonly sleep?: (ms: number) => Promise<void>
  readonly backoffMs?: readonly number[]
}

export interface SwapLegRequest {
  readonly tokenIn: Address
  readonly tokenOut: Address
  readonly amountIn: bigint
  /** The loop router, which makes the swap. */
  readonly router: Address
  readonly slippageBps: number
  readonly deadline: bigint
}

export interface SwapLegQuote extends Pick<SwapLegRequest, 'tokenIn' | 'tokenOut' | 'amountIn'> {
  readonly venue: 'kyber' | 'pendle' | 'erc4626'
  readonly amountOut: bigint
  readonly data: Hex
  readonly at: number
}

export const nowOf = (io: Pick<LoopIo, 'now'>): number => (io.now ?? Date.now)()

export const legQuote = (
  io: LoopIo,
  { tokenIn, tokenOut, amountIn }: SwapLegRequest,
  found: Pick<SwapLegQuote, 'venue' | 'amountOut' | 'data'>,
): SwapLegQuote => ({ tokenIn, tokenOut, amountIn, ...found, at: nowOf(io) })

export const noRoute = (who: string, reason: string): PlanError =>
  new PlanError('no-route', `No route for this size (${who}: ${reason.slice(0, 80)}).`, { who })

export function integerOf(value: unknown, label: string): bigint {
  if (typeof value !== 'string' && typeof value !== 'number') throw new Error(`${label}: missing`)
  if (!/^\d+$/.test(String(value))) throw new Error(`${label}: not an integer`)
  return BigInt(value)
}

export const names = (value: unknown, address: Address): boolean =>
  asText(value).toLowerCase() === address.toLowerCase()

export const isCalldata = (value: unknown): value is Hex => /^0x[\da-f]{8,}$/i.test(asText(value))
