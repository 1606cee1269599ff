import { isTrustedRow } from '#portfolio/core/tokenTrust.ts'
import { chainById } from '#core/chains/chains.ts'
import { isMoney } from './holdingPicture.ts'
import type { ChainError, Portfolio, PortfolioRow } from './portfolio.ts'
import { holdsPrivate, type PrivateSplit } from './splitPrivateHoldings.ts'
import { staleSince } from './staleSince.ts'
import { weightedChange } from './weightedChange.ts'

export interface ExternalView extends PrivateSplit {
  /** The first read is under way: the rows may be incomplete. */
  readonly loading: boolean
  /** The names of the chains that don't answer and have no earlier reading. */
  readonly unread: readonly string[]
}

export interface HomeFacts {
  /**
   * `held`: there is some. `empty`: the networks were asked and there is none. `silent`: the home network doesn't
   * answer, and nothing is known from elsewhere or from before.
   */
  state: 'loading' | 'held' | 'empty' | 'silent'
  /** In dollars. Absent while it isn't known, also when nothing that is there has a price. */
  total: number | undefined
  /** The changes of the total, in percent; null when it isn't known. */
  changes?: Readonly<Record<'24h' | '7d' | '30d', number | null>>
  /** Set when most of the total is old: the time of its oldest reading. */
  staleSince?: number | undefined
  /** Networks that don't answer and whose money is missing in all of this. */
  missing: readonly string[]
  /** Coins that are missing in the total, because no market names a price. */
  unpriced: readonly string[]
}

export function homeFacts(
  portfolio: Portfolio | undefined,
  homeChainId: string,
  external?: ExternalView,
): HomeFacts {
  if (!portfolio) return { state: 'loading', total: undefined, missing: [], unpriced: [] }
  const { rows, chainErrors, pendingChains = [] } = portfolio
  const totalUsd = portfolio.totalUsd + (external?.publicUsd ?? 0)
  const elsewhere = (external?.publicRows ?? []).filter(isMoney)
  const hasPrivate = external !== undefined && holdsPrivate(external)
  // A network that can't be read still has the rows of an earlier time, and they say so.
  const isUnknown = (id: string) => !rows.some(({ chainId }) => chainId === id)
  const missing = chainErrors.filter(({ chainId, hasGaps }) => hasGaps || isUnknown(chainId))
  const held = rows.filter((row) => row.raw > 0n && !isGift(row))
  const unpriced = [
    ...held
      .filter(({ usd, chainId }) => usd === null && !chainById(chainId)?.testnet)
      .map(({ token }) => token),
    ...elsewhere.filter(({ usd }) => usd === null),
  ]
  const state =
    held.length + elsewhere.length > 0 || hasPrivate
      ? 'held'
      : external?.loading || pendingChains.filter(isUnknown).includes(homeChainId)
        ? 'loading'
        : missing.some(({ chainId }) => chainId === homeChainId)
          ? 'silent'
          : 'empty'
  const isKnown = state === 'empty' || (state === 'held' && (totalUsd > 0 || unpriced.length === 0))
  const stale = [...held, ...elsewhere].filter((row) => staleSince([row]) !== undefined)
  const staleUsd = stale.reduce((sum, { usd }) => sum + (usd ?? 0), 0)
  return {
    state,
    changes: totalChanges(portfolio, elsewhere, totalUsd),
    staleSince: isKnown && staleUsd > totalUsd / 2 ? staleSince(stale) : undefined,
    total: isKnown ? totalUsd : undefined,
    missing: [...missing.map(errorName), ...(external?.unread ?? [])],
    unpriced: [...new Set(unpriced.map(({ symbol }) => symbol))],
  }
}

export const errorName = ({ chainId, name }: ChainError): string =>
  name ?? chainById(chainId)?.name ?? chainId

/** The other chains know only a day's change, so a longer one is told only while the portfolio is most of the total. */
function totalChanges(portfolio: Portfolio, elsewhere: ExternalView['publicRows'], totalUsd: number) {
  const own = { usd: portfolio.totalUsd, change24h: portfolio.totalChange24h }
  const isMost = own.usd >= totalUsd / 2
  return {
    '24h': elsewhere.length > 0 ? weightedChange([own, ...elsewhere], 'change24h') : own.change24h,
    '7d': isMost ? portfolio.totalChange7d : null,
    '30d': isMost ? portfolio.totalChange30d : null,
  }
}

/** An unpriced token that a stranger sent. It counts as nothing, and a total without it is complete. */
function isGift(row: PortfolioRow): boolean {
  return row.usd === null && !row.acquired && !isTrustedRow(row)
}
