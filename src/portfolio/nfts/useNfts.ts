import { useQuery, type UseQueryResult } from '@tanstack/react-query'

import { useSettingsStore } from '#app/settings/settings.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import type { NftHoldings } from './core/nftItem.ts'

const FRESH_MS = 120_000

/** Spam included. Privacy mode asks nobody and keeps what was known. */
export function useNfts(account: WalletAccount): UseQueryResult<NftHoldings> {
  const key = useSettingsStore((settings) => settings.ordiscanApiKey)
  const paused = useSettingsStore((settings) => settings.privacyMode)
  return useQuery({
    queryKey: ['nfts', account.evmAddress, account.solanaAddress, account.bitcoinAddress, key ? 'ord' : ''],
    queryFn: async ({ client, queryKey }) => {
      const { fetchAllNfts } = await import('./fetchAllNfts.ts')
      return fetchAllNfts(account, key, client.getQueryData<NftHoldings>(queryKey)?.items)
    },
    enabled: !paused,
    staleTime: FRESH_MS,
  })
}
