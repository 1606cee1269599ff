import { useQuery } from '@tanstack/react-query'
import type { Address } from 'viem'

import type { LoopMarket } from '#defi/lending/loops/core/LoopMarket.ts'
import { lendLoopMarkets } from '#defi/lending/loops/core/oneClick.ts'
import { useLoopSnapshot } from '#defi/lending/loops/markets/useLoopDocuments.ts'

import { neverlandMarkets, readLendLoops, readNeverlandLoops } from './readLoopPositions.ts'

export const LOOP_POSITIONS = ['loops', 'positions'] as const

export function useLoopPositions(owner: Address) {
  const markets = useLoopSnapshot().data?.markets ?? []
  const neverland = useHeld([owner], neverlandMarkets(markets), () => readNeverlandLoops(owner, markets))
  const lend = useHeld(['lend', owner], lendLoopMarkets(markets), () => readLendLoops(owner, markets))
  return { neverland, lend }
}

function useHeld<Held>(
  key: readonly string[],
  markets: readonly LoopMarket[],
  read: () => Promise<Held[]>,
): Held[] {
  const { data = [] } = useQuery({
    queryKey: [...LOOP_POSITIONS, ...key, markets.map(({ id }) => id.toLowerCase()).join(',')],
    queryFn: read,
    enabled: markets.length > 0,
    refetchInterval: 60_000,
    // Old health would mislead when the panel is opened again.
    gcTime: 0,
  })
  return data
}
