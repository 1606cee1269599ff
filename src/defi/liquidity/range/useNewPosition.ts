import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import type { Address } from 'viem'

import { activeChain } from '#chains/activeChain.ts'
import { LIQUIDITY_CHAIN } from '#config/deployment/liquidity.ts'
import { heldOfPoolToken } from '#defi/liquidity/poolTokens.ts'
import { tokensForChain } from '#portfolio/core/bundledTokens.ts'
import { monadLst } from '#portfolio/core/monadLsts.ts'

import { bothSides } from './core/liquidityMath.ts'
import { bandRangeTicks, fullRangeTicks, type TickRange } from './core/tickMath.ts'
import { NO_AMOUNTS } from './typedAmounts.ts'
import { listPairPools, type V4Pool } from './v4Reads.ts'

export const V4_QUERIES = 'univ4-lp'
export const PAIR_TOKENS = tokensForChain(LIQUIDITY_CHAIN).filter(({ address }) => !monadLst(address))

export type RangePreset = 'full' | '5' | '15' | 'custom'

const FIRST_DRAFT = {
  tokenA: 'native',
  tokenB: PAIR_TOKENS.find(({ symbol }) => symbol === 'USDC')?.address ?? 'native',
  poolId: undefined as string | undefined,
  preset: '15' as RangePreset,
  customBand: '30',
  texts: NO_AMOUNTS,
}

export type NewPosition = ReturnType<typeof useNewPosition>

/** The form of a new position. It outlives its tab, and reads the network only while that `isShown`. */
export function useNewPosition(owner: Address, isShown: boolean) {
  const [draft, setDraft] = useState(FIRST_DRAFT)
  const change = (part: Partial<typeof draft>) => setDraft((old) => ({ ...old, ...part }))
  const { data, error, isPending, refetch } = useQuery({
    queryKey: [V4_QUERIES, 'pair', owner, draft.tokenA, draft.tokenB],
    queryFn: () => readPair(owner, draft.tokenA, draft.tokenB),
    enabled: isShown,
    refetchInterval: 20_000,
    staleTime: 0,
    gcTime: 0,
    retry: false,
  })
  const pools = data?.pools ?? []
  const pool = pools.find(({ id }) => id === draft.poolId) ?? pools[0]
  // The most liquid tier may change, or the chosen one be unreadable; what was typed must stay with its pool.
  if (pool && pool.id !== draft.poolId) change({ poolId: pool.id, texts: NO_AMOUNTS })
  const range = pool && rangeOf(pool, draft.preset, draft.customBand)
  return {
    ...draft,
    change,
    pools,
    pool,
    range,
    held: data?.held,
    error,
    isPending,
    readAgain: () => void refetch(),
  }
}

async function readPair(owner: Address, a: string, b: string) {
  const chain = activeChain(LIQUIDITY_CHAIN)
  const pools = await listPairPools(chain, a, b)
  const tokens = pools[0]?.tokens
  const held = tokens && (await Promise.all(bothSides((side) => heldOfPoolToken(chain, owner, tokens[side]))))
  return { pools, held }
}

function rangeOf({ tick, key }: V4Pool, preset: RangePreset, customBand: string): TickRange | undefined {
  if (preset === 'full') return fullRangeTicks(key.tickSpacing)
  const band = Number(preset === 'custom' ? customBand : preset) / 100
  return band > 0 && band < 1 ? bandRangeTicks(tick, band, key.tickSpacing) : undefined
}
