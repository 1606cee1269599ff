import { queryOptions, useQueries, useQuery, useQueryClient } from '@tanstack/react-query'

import { useSettingsStore } from '#app/settings/settings.ts'
import { PQ_CONTRACTS } from '#config/deployment/pqAccounts.ts'
import { PQ_NETWORKS, type PqNetwork } from '#core/pq/pqNetworks.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

type Owner = Pick<WalletAccount, 'id' | 'kind'>

/** Its keys take a moment to make, so it is asked for where it is used. */
const pqAddressQuery = ({ id }: Owner, net: PqNetwork) =>
  queryOptions({
    queryKey: ['pq-address', net, id],
    queryFn: async () => (await keyring.pqAccountInfo(id, 0, net)).address as string,
    staleTime: Infinity,
    networkMode: 'always',
  })

const canHaveOne = ({ kind }: Owner) => kind === 'hd' && PQ_CONTRACTS !== undefined

/** The address of an account's post-quantum account on the one network where it can be opened. */
export function usePqAddress(account: Owner, net: PqNetwork, isWanted = true): string | undefined {
  const isAsked = isWanted && canHaveOne(account)
  const { data } = useQuery({ ...pqAddressQuery(account, net), enabled: isAsked })
  // A disabled query still gives what another form has asked for.
  return isAsked ? data : undefined
}

const NETWORKS = Object.keys(PQ_NETWORKS) as PqNetwork[]

/**
 * The account's own, and what has been read for the wallet's others, for telling what a typed address is. Nobody waits
 * for them who has never used such an account.
 */
export function usePqAddresses(account: Owner): readonly { network: string; address: string }[] | 'reading' {
  const isUsed = useSettingsStore((settings) => settings.pqAccountEnabled)
  const queries = useQueryClient()
  const isReading = useQueries({
    queries: NETWORKS.map((net) => ({
      ...pqAddressQuery(account, net),
      enabled: isUsed && canHaveOne(account),
    })),
    combine: (reads) => reads.some(({ isLoading }) => isLoading),
  })
  if (isReading) return 'reading'
  return queries
    .getQueriesData<string>({ queryKey: ['pq-address'] })
    .flatMap(([[, network], address]) => (address ? { network: String(network), address } : []))
}
