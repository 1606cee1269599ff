import { keepPreviousData, useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'

import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { KuruResult, KuruTrader } from '#trading/kuru/kuruJob.ts'
import { type InFlight, settleInFlight } from '#trading/kuru/ledgers/inFlight.ts'
import { useVenueAction, type VenueAction } from '#trading/parts/useVenueAction.ts'
import { worded } from '#trading/parts/worded.ts'

const REFRESH_MS = 15_000

/** A read that repeats while its screen is open. The latest answer wins, and a failure keeps the one before it. */
export function useKuruRead<Data>(
  key: readonly unknown[],
  read: (() => Promise<Data>) | undefined,
  { keep = false, everyMs = REFRESH_MS } = {},
) {
  return useQuery({
    queryKey: ['kuru', ...key],
    queryFn: () => (read as () => Promise<Data>)(),
    enabled: read !== undefined,
    refetchInterval: everyMs,
    // A screen that opens again must not prefill a price from its last visit.
    gcTime: 0,
    retry: false,
    networkMode: 'always',
    ...(keep && { placeholderData: keepPreviousData }),
  })
}

export interface KuruDesk {
  readonly owner: string
  readonly action: VenueAction
  /** An action runs. */
  readonly blocked: boolean
  /** An order or deposit that may still land, perhaps from another tab. It holds back the next, and nothing else. */
  readonly earlier: InFlight | undefined
  readonly refresh: () => Promise<void>
  /** Runs an operation as the screen's one action; `say` words its result. */
  readonly run: <Result>(
    work: (trader: KuruTrader) => Promise<KuruResult<Result>>,
    say: (result: Result) => string,
  ) => void
}

/** What every button of a Kuru screen shares. `showMs`: how long a result stays. */
export function useKuruDesk(account: WalletAccount, showMs: number): KuruDesk {
  const owner = account.evmAddress
  const client = useQueryClient()
  const refresh = () => client.invalidateQueries({ queryKey: ['kuru'] })
  const action = useVenueAction(refresh, showMs)
  const inFlight = useKuruRead(['inFlight', owner], () => settleInFlight(owner), { everyMs: 4000 }).data?.[0]
  // When it settles, it has changed the orders and balances.
  useEffect(
    () => inFlight?.hash && (() => void client.invalidateQueries({ queryKey: ['kuru'] })),
    [inFlight?.hash, client],
  )
  return {
    owner,
    action,
    blocked: action.blocked,
    earlier: action.blocked ? undefined : inFlight,
    refresh,
    run: (work, say) => action.run((onProgress) => worded(work({ account, keyring, onProgress }), say)),
  }
}
