import { useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'

import { isModalOpen } from '#app/session/modalHolds.ts'
import { enabledNetworks } from '#app/settings/networks.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { tokensForChain } from './core/bundledTokens.ts'
import type { HomeFacts } from './core/homeFacts.ts'
import { portfolioQueryKey } from './usePortfolio.ts'

type Owner = Pick<WalletAccount, 'evmAddress' | 'solanaAddress'>

const EVERY_MS = 10_000
/** The other networks are many. An exchange may pay out on any of them. */
const OTHERS_MS = 30_000
/** Whoever left the page open no longer waits. */
const PATIENCE_MS = 30 * 60_000

/**
 * Who sees no money waits for it. So the home network, where most of it lands, is asked often, and as soon as it has news
 * everything is read again.
 */
export function useWatchForMoney(
  { evmAddress, solanaAddress }: Owner,
  { holds, isComing }: Pick<HomeFacts, 'holds' | 'isComing'>,
): void {
  const queries = useQueryClient()
  const waiting = holds === 'no' || (holds === 'unknown' && !isComing)
  useEffect(() => {
    if (!waiting) return undefined
    const owner = { evmAddress, solanaAddress }
    let asking = false
    let seenAt = Date.now()
    const noteSeen = () => {
      seenAt = Date.now()
    }
    const isAwaited = () =>
      document.visibilityState !== 'hidden' && !isModalOpen() && Date.now() - seenAt < PATIENCE_MS
    const look = async () => {
      if (asking || !isAwaited()) return
      asking = true
      const balances = await homeBalances(owner).catch(() => undefined)
      if (balances?.some((raw) => raw !== null && raw > 0n))
        await queries.refetchQueries({ queryKey: portfolioQueryKey(owner) }, { cancelRefetch: false })
      asking = false
    }
    const lookElsewhere = () => {
      if (!isAwaited()) return
      for (const queryKey of [portfolioQueryKey(owner), ['external-balances']])
        void queries.refetchQueries({ queryKey, type: 'active' }, { cancelRefetch: false })
    }
    const timers = [setInterval(() => void look(), EVERY_MS), setInterval(lookElsewhere, OTHERS_MS)]
    document.addEventListener('visibilitychange', noteSeen)
    return () => {
      document.removeEventListener('visibilitychange', noteSeen)
      timers.forEach(clearInterval)
      void queries.invalidateQueries({ queryKey: ['activity'] })
    }
  }, [waiting, holds, queries, evmAddress, solanaAddress])
}

/** Rejects when the home network doesn't answer. */
async function homeBalances({ evmAddress, solanaAddress }: Owner): Promise<(bigint | null)[]> {
  const settings = useSettingsStore.getState()
  const home = enabledNetworks(settings).find(({ id }) => id === settings.settlementChain)
  const owner = home?.kind === 'solana' ? solanaAddress : evmAddress
  if (!home || !owner) return []
  const read =
    home.kind === 'solana'
      ? (await import('./balances/readSolanaBalances.ts')).readSolanaBalances
      : (await import('./balances/readEvmBalances.ts')).readEvmBalances
  return (await read(home, owner, tokensForChain(home.id))).map(({ raw }) => raw)
}
