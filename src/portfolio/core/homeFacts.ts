import { chainById } from '#core/chains/chains.ts'
import { isTrustedRow } from './groupPortfolio.ts'
import type { Portfolio, PortfolioRow } from './portfolio.ts'
import { staleSince } from './staleSince.ts'

/** What a home screen can truly say about a person's money. */
export interface HomeFacts {
  /**
   * `held`: there is some. `empty`: the networks were asked and there is none. `silent`: the home network doesn't
   * answer, and nothing is known from elsewhere or from before.
   */
  state: 'loading' | 'held' | 'empty' | 'silent'
  /** In dollars. Absent while it isn't known, also when nothing that is there has a price. */
  total: number | undefined
  /** Set when most of the total is only the last known value: the time of its oldest reading. */
  staleSince?: number | undefined
  /** Networks that don't answer and whose money is missing in all of this. */
  missing: readonly string[]
  /** Coins that are missing in the total, because no market names a price. */
  unpriced: readonly string[]
}

export function homeFacts(portfolio: Portfolio | undefined, homeChainId: string): HomeFacts {
  if (!portfolio) return { state: 'loading', total: undefined, missing: [], unpriced: [] }
  const { rows, totalUsd, chainErrors, pendingChains = [] } = portfolio
  // A network that can't be read still has the rows of an earlier time, and they say so.
  const isUnknown = (id: string) => !rows.some(({ chainId }) => chainId === id)
  const missing = chainErrors.map(({ chainId }) => chainId).filter(isUnknown)
  const held = rows.filter((row) => row.raw > 0n && !isGift(row))
  const unpriced = held.filter(({ usd, chainId }) => usd === null && !chainById(chainId)?.testnet)
  const state =
    held.length > 0
      ? 'held'
      : pendingChains.filter(isUnknown).includes(homeChainId)
        ? 'loading'
        : missing.includes(homeChainId)
          ? 'silent'
          : 'empty'
  const isKnown = state === 'empty' || (state === 'held' && (totalUsd > 0 || unpriced.length === 0))
  const stale = held.filter((row) => staleSince([row]) !== undefined)
  const staleUsd = stale.reduce((sum, { usd }) => sum + (usd ?? 0), 0)
  return {
    state,
    staleSince: isKnown && staleUsd > totalUsd / 2 ? staleSince(stale) : undefined,
    total: isKnown ? totalUsd : undefined,
    missing: missing.map((id) => chainById(id)?.name ?? id),
    unpriced: [...new Set(unpriced.map(({ token }) => token.symbol))],
  }
}

/** What strangers send around and no market prices is no money, and nobody misses it in a total. */
function isGift(row: PortfolioRow): boolean {
  return row.usd === null && !row.acquired && !isTrustedRow(row)
}
