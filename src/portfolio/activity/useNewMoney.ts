import { useQuery } from '@tanstack/react-query'
import { useEffect, useRef } from 'react'

import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { PortfolioRow } from '#portfolio/core/portfolio.ts'
import { isPegged } from '#portfolio/core/stablecoins.ts'
import { portfolioQuery } from '#portfolio/usePortfolio.ts'

/** Explorers know of a transfer some seconds after its block, or a minute. */
const LOOKS_MS = [0, 20_000, 60_000]

/** Calls `look` when there is more of a network's coin or of dollars than before: a balance knows it before the history. */
export function useNewMoney(account: WalletAccount, look: () => void): void {
  const { data } = useQuery({ ...portfolioQuery(account), enabled: false })
  const { evmAddress } = account
  const known = useRef<{ evmAddress: string; held: ReadonlyMap<string, bigint> }>(undefined)
  const timers = useRef<ReturnType<typeof setTimeout>[]>([])
  const lookNow = useLatestCallback(look)
  useEffect(() => {
    // While networks answer, each seems to bring money.
    if (!data || data.pendingChains?.length) return
    const held = new Map(data.rows.filter(isPaidIn).map((row) => [keyOf(row), row.raw]))
    const before = known.current?.evmAddress === evmAddress ? known.current.held : undefined
    known.current = { evmAddress, held }
    if (!before || ![...held].some(([key, raw]) => raw > (before.get(key) ?? 0n))) return
    timers.current.forEach(clearTimeout)
    timers.current = LOOKS_MS.map((ms) => setTimeout(lookNow, ms))
  }, [data, evmAddress, lookNow])
  useEffect(() => () => timers.current.forEach(clearTimeout), [])
}

/** What earns grows by itself. */
const isPaidIn = ({ token, usd }: PortfolioRow) =>
  usd !== null && (token.address === 'native' || isPegged(token.symbol))

const keyOf = ({ chainId, token }: PortfolioRow) => `${chainId}:${token.address}`
