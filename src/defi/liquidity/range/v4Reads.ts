import { type Hex, toHex } from 'viem'
import { readContract } from 'viem/actions'

import { type EvmClient, evmClient } from '#chains/evm/evmClient.ts'
import { V4_CONTRACTS } from '#config/deployment/liquidity.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { isOffMarket, type PricedPool, readMarketPrices } from '#defi/liquidity/marketPrice.ts'
import { type PoolToken, poolTokenInfo } from '#defi/liquidity/poolTokens.ts'
import { allReadable } from '#lib/allReadable.ts'
import { UserError } from '#lib/UserError.ts'

import { type Amounts, amountsForLiquidity, bothSides, feesOwed } from './core/liquidityMath.ts'
import { makePoolKey, poolIdOf, type PoolKey, ticksOfInfo, V4_FEE_TIERS } from './core/poolKey.ts'
import { priceFromSqrt, type RangeStatus, rangeStatus, type TickRange } from './core/tickMath.ts'
import { POSITION_MANAGER_ABI, STATE_VIEW_ABI } from './core/v4Abi.ts'
import { v4StepT as t } from './stepTexts.ts'

export interface V4Pool {
  readonly key: PoolKey
  readonly id: Hex
  readonly sqrtPriceX96: bigint
  readonly tick: number
  readonly liquidity: bigint
  /** The price of one token0, in token1. */
  readonly price: number
  readonly tokens: readonly [PoolToken, PoolToken]
}

export interface V4Position extends TickRange {
  readonly tokenId: bigint
  readonly pool: V4Pool
  readonly liquidity: bigint
  /** What the liquidity is worth now. */
  readonly amounts: Amounts
  /** Not collected yet. */
  readonly fees: Amounts
  readonly status: RangeStatus
}

const STATE = { abi: STATE_VIEW_ABI, address: V4_CONTRACTS.stateView } as const
export const POSITIONS = { abi: POSITION_MANAGER_ABI, address: V4_CONTRACTS.positionManager } as const

/** Nothing when nobody has opened this pool. */
export async function readPool(chain: ChainDescriptor, key: PoolKey): Promise<V4Pool | undefined> {
  const id = poolIdOf(key)
  const [[sqrtPriceX96, tick], liquidity, ...tokens] = await Promise.all([
    readContract(evmClient(chain), { ...STATE, functionName: 'getSlot0', args: [id] }),
    readContract(evmClient(chain), { ...STATE, functionName: 'getLiquidity', args: [id] }),
    poolTokenInfo(chain, key.currency0),
    poolTokenInfo(chain, key.currency1),
  ])
  if (sqrtPriceX96 === 0n) return undefined
  const price = priceFromSqrt(sqrtPriceX96, tokens[0].decimals, tokens[1].decimals)
  return { key, id, sqrtPriceX96, tick, liquidity, price, tokens }
}

export const pricedPool = ({ tokens: [base, quote], price }: V4Pool): PricedPool => ({
  base: base.currency,
  quote: quote.currency,
  price,
})

/** The most liquid first, but those off the market last: there, liquidity costs next to nothing. Each token is an address or "native". */
export async function listPairPools(chain: ChainDescriptor, a: string, b: string): Promise<V4Pool[]> {
  if (a.toLowerCase() === b.toLowerCase()) throw new UserError(t('sameToken'))
  const pools = await allReadable(V4_FEE_TIERS.map((tier) => readPool(chain, makePoolKey(a, b, tier))))
  const prices = await readMarketPrices((pools[0]?.tokens ?? []).map(({ currency }) => currency))
  const isOff = (pool: V4Pool) => Number(isOffMarket(pricedPool(pool), prices))
  return pools.toSorted((one, other) => isOff(one) - isOff(other) || Number(other.liquidity - one.liquidity))
}

export const readPlace = (client: EvmClient, tokenId: bigint) =>
  readContract(client, { ...POSITIONS, functionName: 'getPoolAndPositionInfo', args: [tokenId] })

export async function readPosition(chain: ChainDescriptor, tokenId: bigint): Promise<V4Position> {
  const client = evmClient(chain)
  const [[key, info], liquidity] = await Promise.all([
    readPlace(client, tokenId),
    readContract(client, { ...POSITIONS, functionName: 'getPositionLiquidity', args: [tokenId] }),
  ])
  const range = ticksOfInfo(info)
  const [id, ticks] = [poolIdOf(key), [range.tickLower, range.tickUpper]] as const
  const [pool, growth, [, ...growthLast]] = await Promise.all([
    readPool(chain, key),
    readContract(client, { ...STATE, functionName: 'getFeeGrowthInside', args: [id, ...ticks] }),
    readContract(client, {
      ...STATE,
      functionName: 'getPositionInfo',
      args: [id, POSITIONS.address, ...ticks, toHex(tokenId, { size: 32 })],
    }),
  ])
  if (!pool) throw new UserError(t('noPoolFor', { id: tokenId }))
  return {
    ...range,
    tokenId,
    pool,
    liquidity,
    amounts: amountsForLiquidity(pool.sqrtPriceX96, range, liquidity),
    fees: bothSides((side) => feesOwed(liquidity, growth[side], growthLast[side])),
    status: rangeStatus(pool.tick, range),
  }
}
