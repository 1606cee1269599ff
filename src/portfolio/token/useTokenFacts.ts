import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'

import { useSettingsStore } from '#app/settings/settings.ts'
import { buildCostBasis, positionPnl, type PositionPnl } from '#portfolio/activity/core/costBasis.ts'
import { swapRecords } from '#portfolio/activity/swapRecords.ts'
import { curatedToken } from '#portfolio/core/bundledTokens.ts'
import type { PortfolioRow } from '#portfolio/core/portfolio.ts'
import { getTokenStats } from '#portfolio/market/charts/tokenStats.ts'
import { fetchNadFunToken } from '#portfolio/launchpads/fetchNadFunToken.ts'
import { readNadFunCurve } from '#portfolio/launchpads/nadFunReads.ts'

/** As far as it was swapped on this device. */
export function usePosition({ token: { symbol }, usd, ui }: PortfolioRow): PositionPnl | null {
  const { data: swaps } = useQuery({ queryKey: ['swaps'], queryFn: swapRecords })
  return useMemo(() => {
    const trades = (swaps ?? []).flatMap(({ inAmount, outAmount, usdValue, ...swap }) =>
      inAmount === undefined || outAmount === undefined || usdValue === undefined
        ? []
        : { ...swap, inAmount, outAmount, usdValue },
    )
    return positionPnl(buildCostBasis(trades).get(symbol), usd && ui ? usd / ui : null, ui)
  }, [swaps, symbol, usd, ui])
}

export function useTokenStats({ chainId, token: { address } }: PortfolioRow) {
  const privacyMode = useSettingsStore((settings) => settings.privacyMode)
  return useQuery({
    queryKey: ['tokenStats', chainId, address],
    queryFn: () => getTokenStats(chainId, address),
    staleTime: 60_000,
    enabled: !privacyMode && address !== 'native',
  })
}

export interface LaunchProgress {
  graduated: boolean
  /** Not known while the launchpad's contracts don't answer. */
  percent: number | undefined
  monToGraduate: number | null
}

export function useLaunchProgress({ chainId, token: { address } }: PortfolioRow): LaunchProgress | undefined {
  const privacyMode = useSettingsStore((settings) => settings.privacyMode)
  const { data } = useQuery({
    queryKey: ['launchProgress', address],
    queryFn: () => launchProgress(address),
    staleTime: 60_000,
    enabled: chainId === 'monad' && !curatedToken(chainId, address) && !privacyMode,
  })
  return data ?? undefined
}

async function launchProgress(address: string): Promise<LaunchProgress | null> {
  const token = await fetchNadFunToken(address)
  if (!token) return null
  const curve = await readNadFunCurve(token)
  const graduated = token.graduated || curve?.graduated === true
  return {
    graduated,
    percent: graduated ? 100 : curve?.progressPct,
    monToGraduate: curve?.monToGraduate ?? null,
  }
}
