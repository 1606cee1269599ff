/*
 * Finds the lending markets in which an owner holds a loop, and pairs each with its position. The
 * markets are read side by side, each resolved to its router reference first, and a market without
 * a position yields an empty list that the final flattening removes.
 */
import type { Address } from 'viem'

import { LOOP_ROUTERS } from '#config/deployment/loops.ts'
import type { LoopMarket } from '#defi/lending/loops/core/LoopMarket.ts'
import { lendLoopMarkets } from '#defi/lending/loops/core/oneClick.ts'
import { type LoopMarketRef, resolveLoopMarket } from '#defi/lending/loops/core/plan/resolveLoopMarket.ts'
import {
  hasLoopPosition,
  type LoopPosition,
  readLoopPosition,
} from '#defi/lending/loops/markets/readLoopPosition.ts'
import { lendClient } from '#defi/lending/markets/lendChain.ts'
import { allReadable } from '#lib/allReadable.ts'

export interface HeldLoop<Position> {
  readonly market: LoopMarket
  readonly position: Position
}

export const lendLoopRef = (market: LoopMarket): LoopMarketRef => resolveLoopMarket(market, LOOP_ROUTERS)

/** On Morpho and Euler; needs no snapshot. A market that can't be read is left out; when none can, it throws. */
export async function readLendLoops(
  owner: Address,
  markets?: readonly LoopMarket[],
  client = lendClient(),
): Promise<HeldLoop<LoopPosition>[]> {
  const held = lendLoopMarkets(markets).map(async (market) => {
    const ref = lendLoopRef(market)
    // Spares the full read where there is nothing to show.
    if (!(await hasLoopPosition(client, owner, ref))) return []
    const position = await readLoopPosition(client, owner, ref)
    // One of the two is enough: collateral 5n with debt 0n is still listed.
    return position.collateral > 0n || position.debt > 0n ? [{ market, position }] : []
  })
  return (await allReadable(held)).flat()
}
