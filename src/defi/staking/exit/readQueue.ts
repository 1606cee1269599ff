import type { ChainDescriptor } from '#core/chains/chains.ts'
import { unlessRefused } from '#defi/liquidity/unlessRefused.ts'
import { aprmonRequestStatus, gmonRequestStatus, shmonRequestStatus } from '#defi/staking/core/exits.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { MonadLstSymbol } from '#portfolio/core/monadLsts.ts'

import { readAprmonRequests, readGmonRequest, readShmonRequest } from './exitReads.ts'

export interface QueuedExit {
  readonly symbol: MonadLstSymbol
  readonly isReady: boolean
}

/** The requests that nobody has claimed yet, the ready ones first. Their coins are in no balance. */
export async function readQueue(chain: ChainDescriptor, owner: Hex): Promise<QueuedExit[]> {
  const [shmon, aprmon, gmon] = await Promise.all([
    unlessRefused(readShmonRequest(chain, owner), undefined),
    unlessRefused(readAprmonRequests(chain, owner), []),
    unlessRefused(readGmonRequest(chain, owner), undefined),
  ])
  const requests = [
    { symbol: 'shMON', status: shmon && shmonRequestStatus(shmon) },
    ...aprmon.map((one) => ({ symbol: 'aprMON', status: aprmonRequestStatus(one) }) as const),
    { symbol: 'gMON', status: gmon && gmonRequestStatus(gmon) },
  ] as const
  return requests
    .filter(({ status }) => status === 'pending' || status === 'claimable')
    .map(({ symbol, status }) => ({ symbol, isReady: status === 'claimable' }))
    .toSorted((one, other) => Number(other.isReady) - Number(one.isReady))
}
