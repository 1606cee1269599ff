import type { Address } from 'viem'

import { LOOP_ROUTERS } from '#config/deployment/loops.ts'
import type { LoopMarket } from '#defi/lending/loops/core/LoopMarket.ts'
import { canOneClickOpen, lendLoopMarkets } from '#defi/lending/loops/core/oneClick.ts'
import { type LoopMarketRef, resolveLoopMarket } from '#defi/lending/loops/core/plan/resolveLoopMarket.ts'
import {
  hasLoopPosition,
  type LoopPosition,
  readLoopPosition,
} from '#defi/lending/loops/markets/readLoopPosition.ts'
import {
  type NeverlandPosition,
  readNeverlandPosition,
} from '#defi/lending/loops/markets/readNeverlandPosition.ts'
import { lendClient } from '#defi/lending/markets/lendChain.ts'
import { allReadable } from '#defi/liquidity/allReadable.ts'
import { isUserError } from '#lib/UserError.ts'

/** What an aToken's rounding leaves behind is no position. */
const DUST_WEI = 10n ** 12n

export interface HeldLoop<Position> {
  readonly market: LoopMarket
  readonly position: Position
}

export const lendLoopRef = (market: LoopMarket): LoopMarketRef => resolveLoopMarket(market, LOOP_ROUTERS)

export const neverlandMarkets = (markets: readonly LoopMarket[]): LoopMarket[] =>
  markets.filter((market) => market.exec?.adapter === 'neverland' && canOneClickOpen(market, 'max-loop'))

/** Of the snapshot's markets. A failed read fails them all; a market that the pool disowns is left out alone. */
export async function readNeverlandLoops(
  owner: Address,
  markets: readonly LoopMarket[],
  client = lendClient(),
): Promise<HeldLoop<NeverlandPosition>[]> {
  const held = neverlandMarkets(markets).map(async (market) => {
    const position = await readNeverlandPosition(client, owner, market).catch((error: unknown) => {
      if (!isUserError(error, 'bad-market')) throw error
    })
    return position && position.collateral > DUST_WEI ? [{ market, position }] : []
  })
  return (await Promise.all(held)).flat()
}

/** On Morpho and Euler; needs no snapshot. A market that can't be read is left out; when none can, it throws. */
export async function readLendLoops(
  owner: Address,
  markets?: readonly LoopMarket[],
  client = lendClient(),
): Promise<HeldLoop<LoopPosition>[]> {
  const held = lendLoopMarkets(markets).map(async (market) => {
    const ref = lendLoopRef(market)
    if (!(await hasLoopPosition(client, owner, ref))) return []
    const position = await readLoopPosition(client, owner, ref)
    return position.collateral > 0n || position.debt > 0n ? [{ market, position }] : []
  })
  return (await allReadable(held)).flat()
}
