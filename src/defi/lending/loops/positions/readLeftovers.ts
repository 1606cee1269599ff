import type { Address } from 'viem'

import { evmClient } from '#chains/evm/evmClient.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { LoopCall } from '#defi/lending/loops/core/calls/permissionCalls.ts'
import type { LoopMarket } from '#defi/lending/loops/core/LoopMarket.ts'
import { lendLoopMarkets } from '#defi/lending/loops/core/oneClick.ts'
import { revokeLoopPermissions } from '#defi/lending/loops/markets/readLoopPosition.ts'
import {
  neverlandParams,
  revokeNeverlandPermissions,
} from '#defi/lending/loops/markets/readNeverlandPosition.ts'
import { readable } from '#defi/lending/markets/lendReads.ts'

import { settleLandings } from './loopLandings.ts'
import { lendLoopRef } from './readLoopPositions.ts'
import { readNeverlandAccounts } from './readNeverlandLoops.ts'

/**
 * Books what landed unseen, and gives the calls that withdraw what an interrupted send left with the routers. Null while
 * a router call may still land: it needs its permissions.
 */
export async function readLeftovers(
  chain: ChainDescriptor,
  owner: Address,
  markets: readonly LoopMarket[],
): Promise<LoopCall[] | null> {
  if (!(await settleLandings(chain, owner))) return null
  const client = evmClient(chain)
  const calls = await readable([
    ...lendLoopMarkets(markets).map(async (market) =>
      revokeLoopPermissions(client, owner, lendLoopRef(market)),
    ),
    readNeverlandAccounts(client, owner, markets).then((all) =>
      all.flatMap(({ market, position }) => revokeNeverlandPermissions(neverlandParams(market), position)),
    ),
  ])
  // Morpho has one authorisation for all its markets.
  return [...new Map(calls.flat().map((call) => [call.to + call.data, call])).values()]
}
