import { useQuery, useQueryClient } from '@tanstack/react-query'

import { algorandAssetRisk, getAlgorandAsset } from '#chains/algorand/algorandAssets.ts'
import { getAlgorandHoldings } from '#chains/algorand/getAlgorandHoldings.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { isNativeCoin } from '#portfolio/core/holdingKey.ts'
import { useExternalBalances } from '#portfolio/external/useExternalBalances.ts'
import { refreshMoney } from '#portfolio/refreshMoney.ts'

import { algoTokenOf, popularAlgoToken, unknownAlgoToken } from './algoToken.ts'

export function useAlgorandHoldings(address: string) {
  return useQuery({
    queryKey: ['algo-holdings', address],
    queryFn: () => getAlgorandHoldings(address),
    enabled: address !== '',
    staleTime: 20_000,
    refetchInterval: 45_000,
  })
}

/** Until `isKnown`, the token is a placeholder whose decimals and risk must not be used. */
export function useAlgoToken(id: bigint) {
  const { data: info, error } = useQuery({
    queryKey: ['algo-asset', String(id)],
    queryFn: () => getAlgorandAsset(id),
    enabled: id !== 0n,
    staleTime: 300_000,
  })
  const token = popularAlgoToken(id) ?? (info && algoTokenOf(info))
  return {
    token: token ?? unknownAlgoToken(id),
    isKnown: token !== undefined,
    error: token ? null : error,
    usd: info?.usd ?? null,
    risk: info && algorandAssetRisk(info),
  }
}

/** The price that home shows, from whichever of the two addresses holds ALGO. */
export function useAlgoPrice(account: WalletAccount): number | null {
  const { usd, amount } =
    useExternalBalances(account).data?.find(
      (row) => row.amount && (isNativeCoin(row, 'ALGO') || row.algorandAsset?.assetId === '0'),
    ) ?? {}
  return usd && amount ? usd / amount : null
}

export function useRefreshAlgorand(): () => void {
  const queries = useQueryClient()
  return () => {
    for (const family of ['algo-holdings', 'algo-activity'])
      void queries.invalidateQueries({ queryKey: [family] })
    refreshMoney(queries)
  }
}
