import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import type { Address } from 'viem'

import type { LoopMarket } from '#defi/lending/loops/core/LoopMarket.ts'
import { lendLoopMarkets } from '#defi/lending/loops/core/oneClick.ts'
import { useLoopSnapshot } from '#defi/lending/loops/markets/useLoopDocuments.ts'
import { lendChain } from '#defi/lending/markets/lendChain.ts'

import { readLeftovers } from './readLeftovers.ts'
import { readLendLoops } from './readLoopPositions.ts'
import { readNeverlandLoops } from './readNeverlandLoops.ts'

export const LOOP_POSITIONS = ['loops', 'positions'] as const

/** Read anew when `isUnderWay` ends, since that call may have opened or closed one. */
export function useLoopPositions(owner: Address, isUnderWay: boolean) {
  const queries = useQueryClient()
  useEffect(
    () => (isUnderWay ? () => void queries.invalidateQueries({ queryKey: LOOP_POSITIONS }) : undefined),
    [isUnderWay, queries],
  )
  const markets = useLoopSnapshot().data?.markets ?? []
  const lent = lendLoopMarkets(markets)
  const neverland = useHeld([owner], markets, () => readNeverlandLoops(owner, markets))
  const lend = useHeld(['lend', owner], lent, () => readLendLoops(owner, markets), lent.length > 0)
  return {
    neverland: neverland.held,
    lend: lend.held,
    isKnown: !neverland.isLoading && !lend.isLoading,
    /** Only set when some couldn't be read: then there may be more than those given. */
    readAgain:
      neverland.isError || lend.isError
        ? () => void queries.refetchQueries({ queryKey: LOOP_POSITIONS, type: 'active' })
        : undefined,
  }
}

/** As `readLeftovers`. A running send grants and withdraws its own permissions, so nothing is read meanwhile. */
export function useLeftovers(owner: Address, isSending: boolean) {
  const markets = useLoopSnapshot().data?.markets ?? []
  const { data } = useQuery({
    queryKey: [...LOOP_POSITIONS, 'leftovers', owner, markets.length, isSending],
    queryFn: () => readLeftovers(lendChain(), owner, markets),
    enabled: !isSending,
    refetchInterval: ({ state }) => (state.data === null ? 4_000 : 60_000),
    gcTime: 0,
  })
  return data
}

function useHeld<Held>(
  key: readonly string[],
  markets: readonly LoopMarket[],
  read: () => Promise<Held[]>,
  enabled = true,
): { held: Held[]; isError: boolean; isLoading: boolean } {
  const {
    data = [],
    isError,
    isLoading,
  } = useQuery({
    queryKey: [...LOOP_POSITIONS, ...key, markets.map(({ id }) => id.toLowerCase()).join(',')],
    queryFn: read,
    enabled,
    refetchInterval: 60_000,
    // Old health would mislead when the panel is opened again.
    gcTime: 0,
    // A market more or less in the snapshot must not take the rows away, and with them the news of a close.
    placeholderData: (last, query) => (enabled && query?.queryKey.at(-2) === key.at(-1) ? last : undefined),
  })
  return { held: data, isError, isLoading }
}
