/*
 * Looks up pools of an exchange on NEAR by an id made from two tokens and a fee. One function
 * reads a single pool and passes on unexpected errors; the other tries each fee tier and keeps the
 * pools that can trade.
 */
import { nearViewCall } from '#chains/near/nearViewCall.ts'
import { near } from '#config/deployment/near.ts'
import { dclPoolId } from '#core/chains/near/dclPoolId.ts'
import { asUnits } from '#lib/amounts/asUnits.ts'
import { asNumber, asRecord, asText } from '#lib/asValue.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'

export interface DclPool {
  readonly poolId: string
  /** Only "Running" trades. */
  readonly state: string
  readonly liquidity: bigint
  readonly currentPoint: number
}

/** In pips. */
export const DCL_FEE_TIERS = [100, 400, 2000, 10_000]

/** null when the exchange has no such pool. */
export async function getDclPool(poolId: string, fetch?: Fetch): Promise<DclPool | null> {
  const answer = await nearViewCall(near.dclExchange, 'get_pool', { pool_id: poolId }, fetch).catch(
    (error: unknown) => {
      // Only an error that says the pool is missing becomes null, so a failed call isn't taken for
      // an absent pool.
      if (/E403|not exist/i.test(String(error))) return null
      throw error
    },
  )
  const { pool_id, state, liquidity, current_point } = asRecord(answer)
  if (pool_id !== poolId) return null
  return {
    poolId,
    state: asText(state),
    liquidity: asUnits(liquidity) ?? 0n,
    currentPoint: asNumber(current_point) ?? 0,
  }
}

/** The cheapest first. Never throws. */
export async function dclPoolsBetween(a: string, b: string, fetch?: Fetch): Promise<string[]> {
  // The answers keep the order of the tiers, which rise, so no sorting is needed. A tier that
  // fails is left out alone.
  const pools = await Promise.all(
    DCL_FEE_TIERS.map((fee) => getDclPool(dclPoolId(a, b, fee), fetch).catch(() => null)),
  )
  // Liquidity that couldn't be read counts as 0n, which drops the pool here.
  return pools.flatMap((pool) => (pool?.state === 'Running' && pool.liquidity > 0n ? pool.poolId : []))
}
