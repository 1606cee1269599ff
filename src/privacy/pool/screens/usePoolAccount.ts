import { useQuery } from '@tanstack/react-query'

import type { DizedoruNetwork } from '#config/deployment/dizedoru.ts'
import { isReceivingKeyRegistered } from '#privacy/pool/nativeChain.ts'
import {
  fetchDizedoruTokens,
  hasDizedoruAccess,
  readPrivateBalances,
} from '#privacy/pool/service/poolReads.ts'

const TOKENS_FRESH_MS = 5 * 60_000
const ACCESS_FRESH_MS = 30_000
const REGISTERED_FRESH_MS = 60_000
const BALANCES_EVERY_MS = 30_000

/** Private balances are read only once the service has keys for them. */
export function usePoolAccount(network: DizedoruNetwork, address: string) {
  const tokens = useQuery({
    queryKey: ['dizedoru-tokens', network.id],
    queryFn: () => fetchDizedoruTokens(network),
    staleTime: TOKENS_FRESH_MS,
  })
  const access = useQuery({
    queryKey: ['dizedoru-access', network.id, address],
    queryFn: () => hasDizedoruAccess(network, address),
    enabled: address !== '',
    staleTime: ACCESS_FRESH_MS,
  })
  const registered = useQuery({
    queryKey: ['dizedoru-registered', network.id, address],
    queryFn: () => isReceivingKeyRegistered(network, address),
    enabled: address !== '',
    staleTime: REGISTERED_FRESH_MS,
  })
  const listed = tokens.data ?? []
  const balances = useQuery({
    queryKey: ['dizedoru-balances', network.id, address],
    queryFn: () => readPrivateBalances(network, address, listed),
    enabled: address !== '' && listed.length > 0 && access.data === true,
    refetchInterval: BALANCES_EVERY_MS,
  })
  return { tokens, access, registered, balances }
}
