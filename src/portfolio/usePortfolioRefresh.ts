import { useQueryClient } from '@tanstack/react-query'
import { useCallback, useEffect, useRef, useState } from 'react'

import { enabledNetworks } from '#app/settings/networks.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { searchTokensAnew } from './searchTokensAnew.ts'
import { portfolioQueryKey } from './usePortfolio.ts'

export interface PortfolioRefresh {
  /** False when it was refused: one is still running, or the last one is too young. */
  refresh: () => Promise<boolean>
  cooling: boolean
  cooldownMs: number
}

/** Public nodes are spared; somebody's own may be asked more often. */
function refreshCooldownMs(): number {
  return Object.keys(useSettingsStore.getState().rpcOverrides).length > 0 ? 5000 : 20_000
}

export function usePortfolioRefresh(account: WalletAccount | undefined): PortfolioRefresh {
  const queries = useQueryClient()
  const refreshedAt = useRef(0)
  const isRunning = useRef(false)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const [cooling, setCooling] = useState(false)
  useEffect(() => () => clearTimeout(timer.current), [])
  useNewChoices(account)

  const refresh = useCallback(async () => {
    const cooldownMs = refreshCooldownMs()
    if (!account || isRunning.current || Date.now() - refreshedAt.current < cooldownMs) return false
    refreshedAt.current = Date.now()
    isRunning.current = true
    setCooling(true)
    clearTimeout(timer.current)
    timer.current = setTimeout(() => setCooling(false), cooldownMs)
    searchTokensAnew()
    // Not waited for: an indexer may take seconds, and no sum depends on it.
    void queries.invalidateQueries({ queryKey: ['nfts'] })
    await Promise.allSettled(
      [portfolioQueryKey(account), ['external-balances'], ['stock-holdings'], ['activity']].map((queryKey) =>
        queries.refetchQueries({ queryKey }),
      ),
    )
    isRunning.current = false
    return true
  }, [account, queries])

  return { refresh, cooling, cooldownMs: refreshCooldownMs() }
}

/** A network that was just switched on shows its money now, not at the next turn. */
function useNewChoices(account: WalletAccount | undefined): void {
  const queries = useQueryClient()
  const choices = useSettingsStore((settings) =>
    JSON.stringify([settings.privacyMode, enabledNetworks(settings).map(({ id, rpcs }) => [id, rpcs[0]])]),
  )
  const read = useRef(choices)
  useEffect(() => {
    if (read.current === choices || !account) return
    read.current = choices
    void queries.refetchQueries({ queryKey: portfolioQueryKey(account) })
  }, [choices, account, queries])
}
