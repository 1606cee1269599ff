import { type Address, zeroAddress } from 'viem'
import { readContract } from 'viem/actions'

import { evmClient } from '#chains/evm/evmClient.ts'
import { feeCap, networkFees } from '#chains/evm/networkFees.ts'
import { LB_ROUTER, WMON_ADDRESS } from '#config/deployment/liquidity.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { type HeldPoolToken, heldOfPoolToken } from '#defi/liquidity/poolTokens.ts'
import { unlessRefused } from '#defi/liquidity/unlessRefused.ts'

import { LB_PAIR_ABI, LB_ROUTER_ABI } from './core/lbAbi.ts'
import { type LbSide, sideOf } from './core/routerCalls.ts'
import type { LbPool } from './lbReads.ts'

export interface LbPoolState {
  readonly activeId: number
  /** In percent of a swap; nothing when the pair doesn't say. */
  readonly baseFeePct: number | undefined
  readonly held: Readonly<Record<LbSide | 'native', HeldPoolToken>>
  /** The side whose token is the wrapped coin. */
  readonly nativeSide: LbSide | undefined
  /** The most that a unit of gas can cost now. */
  readonly gasPrice: bigint
}

export async function readPoolState(
  chain: ChainDescriptor,
  pool: LbPool,
  owner: Address,
): Promise<LbPoolState> {
  const client = evmClient(chain)
  const pair = { abi: LB_PAIR_ABI, address: pool.address }
  const [activeId, fees, wrapped, native, x, y, gas] = await Promise.all([
    readContract(client, { ...pair, functionName: 'getActiveId' }),
    unlessRefused(readContract(client, { ...pair, functionName: 'getStaticFeeParameters' }), undefined),
    unlessRefused(
      readContract(client, { abi: LB_ROUTER_ABI, address: LB_ROUTER, functionName: 'getWNATIVE' }),
      undefined,
    ),
    heldOfPoolToken(chain, owner, MON),
    heldOfPoolToken(chain, owner, tokenOn(pool, 'x')),
    heldOfPoolToken(chain, owner, tokenOn(pool, 'y')),
    networkFees(client),
  ])
  return {
    activeId,
    baseFeePct: fees && (fees[0] * pool.binStep) / 1_000_000,
    held: { native, x, y },
    nativeSide: sideOf(pool, wrapped ?? WMON_ADDRESS),
    gasPrice: feeCap(gas),
  }
}

const MON = { currency: zeroAddress, symbol: 'MON', decimals: 18 }

const tokenOn = (pool: LbPool, side: LbSide) =>
  side === 'x'
    ? { currency: pool.tokenX, symbol: pool.symbolX, decimals: pool.decimalsX }
    : { currency: pool.tokenY, symbol: pool.symbolY, decimals: pool.decimalsY }

/** One side as a removal pays it out. */
export function receivedSide(pool: LbPool, side: LbSide, receiveNative: boolean) {
  return receiveNative && sideOf(pool, WMON_ADDRESS) === side ? MON : tokenOn(pool, side)
}

/** One side as it is paid: the token, or the coin in place of its wrapped form. */
export function paidSide(pool: LbPool, side: LbSide, state: LbPoolState | undefined, payNative: boolean) {
  const isNative = payNative && state?.nativeSide === side
  const { currency: token, decimals, symbol } = tokenOn(pool, side)
  return {
    isNative,
    token,
    decimals,
    symbol: isNative ? MON.symbol : symbol,
    held: state?.held[isNative ? 'native' : side],
  }
}
