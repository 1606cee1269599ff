import { type Address, zeroAddress } from 'viem'
import { readContract } from 'viem/actions'

import type { EvmClient } from '#chains/evm/evmClient.ts'
import { CURVE_COIN_INDEX, LOOP_CONTRACTS } from '#config/deployment/loops.ts'
import type { LoopMarket } from '#defi/lending/loops/core/LoopMarket.ts'
import { oneClickStubMarket } from '#defi/lending/loops/core/oneClick.ts'
import { splitDebt, valueOfCollateral } from '#defi/lending/loops/core/plan/neverlandAccount.ts'
import { isSame } from '#defi/lending/loops/core/plan/resolveLoopMarket.ts'
import { CURVE_ABI } from '#defi/lending/loops/markets/loopAbis.ts'
import {
  neverlandParams,
  type NeverlandPosition,
  readNeverlandAccount,
  readReserve,
} from '#defi/lending/loops/markets/readNeverlandPosition.ts'
import { lendClient } from '#defi/lending/markets/lendChain.ts'
import { unlessRefused } from '#defi/liquidity/unlessRefused.ts'

import { readBasis, rememberedMarketId, rememberMarketId } from './loopRecords.ts'
import type { HeldLoop } from './readLoopPositions.ts'

/** Below this a balance is rounding dust of the aToken, and no position. */
export const DUST_WEI = 10n ** 12n

export interface NeverlandLoop extends NeverlandPosition {
  /** This loop's part of the debt. */
  readonly share: bigint
  /** Whether that is what it borrowed, and not an estimate by its value. */
  readonly isExact: boolean
  /** How many loops have the debt in common. */
  readonly loops: number
}

/** The owner's loops in every staking token, whatever the snapshot lists. A failed read fails them all. */
export async function readNeverlandLoops(
  owner: Address,
  snapshot: readonly LoopMarket[] = [],
  client = lendClient(),
): Promise<HeldLoop<NeverlandLoop>[]> {
  const all = await readNeverlandAccounts(client, owner, snapshot)
  const held = all.filter(({ position }) => position.collateral > DUST_WEI)
  const { shares, isExact } = splitDebt(
    held[0]?.position.debt ?? 0n,
    held.map(({ market, position }) => ({
      value: valueOfCollateral(position),
      borrowed: readBasis(owner, market.id)?.borrowed,
    })),
  )
  return held.map(({ market, position }, at) => ({
    market,
    position: { ...position, share: shares[at] ?? 0n, isExact, loops: held.length },
  }))
}

/** Also those without a position, where the router may still have a permission. */
export async function readNeverlandAccounts(
  client: EvmClient,
  owner: Address,
  snapshot: readonly LoopMarket[],
): Promise<HeldLoop<NeverlandPosition>[]> {
  const markets = await neverlandMarkets(client, snapshot)
  return Promise.all(
    markets.map(async (market) => ({
      market,
      position: await readNeverlandAccount(client, owner, neverlandParams(market)),
    })),
  )
}

/** Curve's pool names the staking tokens and Neverland's pool what they are there. The snapshot only adds its figures. */
async function neverlandMarkets(client: EvmClient, snapshot: readonly LoopMarket[]): Promise<LoopMarket[]> {
  const { WMON, NEVERLAND_POOL: pool, CURVE_LST_POOL } = LOOP_CONTRACTS
  const staked = Object.entries(CURVE_COIN_INDEX).filter(([, index]) => index !== CURVE_COIN_INDEX.WMON)
  const lent = await unlessRefused(readReserve(client, WMON), undefined)
  if (!lent) return []
  const reading = staked.map(async ([symbol, index]) => {
    const address = await readContract(client, {
      abi: CURVE_ABI,
      address: CURVE_LST_POOL,
      functionName: 'coins',
      args: [BigInt(index)],
    })
    return { symbol, address, aToken: (await readReserve(client, address)).aTokenAddress }
  })
  const coins = await Promise.all(reading)
  return coins
    .filter(({ aToken }) => aToken !== zeroAddress)
    .map(({ symbol, address, aToken }) => {
      const variableDebtToken = lent.variableDebtTokenAddress
      const params = { pool, aToken, variableDebtToken, collateral: address, debt: WMON }
      const known = snapshot.find(
        ({ exec, collateral, debt }) =>
          exec?.adapter === 'neverland' && isSame(collateral.address, address) && isSame(debt.address, WMON),
      )
      if (known) {
        rememberMarketId(address, known.id)
        return { ...known, exec: { adapter: 'neverland', params } } as const
      }
      return oneClickStubMarket({
        id: rememberedMarketId(address) ?? `neverland:${symbol}`,
        protocol: 'Neverland',
        family: 'lst-mon',
        collateral: { symbol, address },
        debt: { symbol: 'WMON', address: WMON },
        adapter: 'neverland',
        params,
      })
    })
}
