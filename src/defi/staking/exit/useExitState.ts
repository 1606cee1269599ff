import { skipToken, useQuery } from '@tanstack/react-query'

import { activeChain } from '#chains/activeChain.ts'
import { EXIT_CHAIN } from '#defi/staking/core/exits.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import {
  readAprmonRequests,
  readExitPositions,
  readGmonRequest,
  readShmonPool,
  readShmonRequest,
} from './exitReads.ts'

/** What can't be read is undefined. */
async function readExitState(owner: Hex) {
  const chain = activeChain(EXIT_CHAIN)
  const unread = () => undefined
  const [positions, pool, shmon, aprmon, gmon] = await Promise.all([
    readExitPositions(chain, owner),
    readShmonPool(chain).catch(unread),
    readShmonRequest(chain, owner).catch(unread),
    readAprmonRequests(chain, owner).catch(unread),
    readGmonRequest(chain, owner).catch(unread),
  ])
  const isWhole = [...Object.values(positions), shmon, aprmon, gmon].every(Boolean)
  return { positions, pool, shmon, aprmon, gmon, isWhole, readAt: Math.floor(Date.now() / 1000) }
}

export type ExitState = Awaited<ReturnType<typeof readExitState>>

/** Where the owner stands with the three vaults. What fails in a later read stays as it was, with `isWhole` false. */
export function useExitState(owner: Hex | undefined) {
  return useQuery({
    queryKey: ['stake-exits', owner],
    queryFn: !owner
      ? skipToken
      : async ({ client, queryKey }): Promise<ExitState> => {
          const now = await readExitState(owner)
          const last = client.getQueryData<ExitState>(queryKey)
          if (!last) return now
          return { ...last, ...known(now), positions: { ...last.positions, ...known(now.positions) } }
        },
    refetchInterval: 30_000,
    gcTime: 0,
  })
}

function known<Values extends object>(values: Values): Partial<Values> {
  return Object.fromEntries(
    Object.entries(values).filter(([, value]) => value !== undefined),
  ) as Partial<Values>
}
