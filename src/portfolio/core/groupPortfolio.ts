import { chainById } from '#core/chains/chains.ts'
import { coreStarknetToken } from '#core/chains/starknet/starknetTokens.ts'
import { groupBy } from '#lib/groupBy.ts'

import type { ExternalHolding } from './externalHolding.ts'
import { holdingKey, isNativeCoin } from './holdingKey.ts'
import { isVettedHolding } from './holdingPicture.ts'
import type { Portfolio, PortfolioRow } from './portfolio.ts'
import { isPrivateCoinHolding } from './splitPrivateHoldings.ts'
import { HARD_PEGGED } from './stablecoins.ts'
import { weightedChange } from './weightedChange.ts'
import { isTrustedRow } from './tokenTrust.ts'

/** One coin on all its networks together, or one holding of a chain outside the portfolio. */
export interface HoldingGroup {
  id: string
  symbol: string
  name: string
  /** What has no price counts as nothing. */
  usd: number
  amount: number
  /** The change of what has a price, weighted by it. */
  change24h: number | null
  /** The most valuable first; empty for an external holding. */
  rows: readonly PortfolioRow[]
  chains: readonly string[]
  holding?: ExternalHolding
  /** The coin that a staked one earns on. */
  earningOn?: string
}

export interface GroupedPortfolio {
  cash: readonly HoldingGroup[]
  earning: readonly HoldingGroup[]
  crypto: readonly HoldingGroup[]
  /** Tokens that nobody vouches for, if they were bought here or are worth something. */
  memes: readonly HoldingGroup[]
  cashUsd: number
  /** Together with what is earning. */
  cryptoUsd: number
  memesUsd: number
}

export const STABLECOIN_SYMBOLS: ReadonlySet<string> = new Set([...HARD_PEGGED, 'HONEY'])

/** The coin that a staked one stands for, both in upper case. */
export const STAKED_VARIANTS: Readonly<Record<string, string>> = {
  JITOSOL: 'SOL',
  MSOL: 'SOL',
  INF: 'SOL',
  BSOL: 'SOL',
  JUPSOL: 'SOL',
  APRMON: 'MON',
  GMON: 'MON',
  SHMON: 'MON',
  SMON: 'MON',
  WSTETH: 'ETH',
  STETH: 'ETH',
  RETH: 'ETH',
  CBETH: 'ETH',
  WEETH: 'ETH',
  STNEAR: 'NEAR',
}

const MEME_FROM_USD = 0.5

/** `excluded` is shown elsewhere. */
export function groupPortfolio(
  portfolio: Portfolio | undefined,
  holdings: readonly ExternalHolding[] = [],
  excluded: readonly { token: TokenId }[] = [],
): GroupedPortfolio {
  const elsewhere = new Set(excluded.map(({ token }) => tokenKey(token)))
  const kinds: Record<Kind, PortfolioRow[]> = { cash: [], earning: [], crypto: [], memes: [] }
  for (const row of portfolio?.rows ?? []) {
    const isMoney = row.ui > 0 && !chainById(row.chainId)?.testnet
    const kind = isMoney && !elsewhere.has(tokenKey(row.token)) && kindOf(row)
    if (kind) kinds[kind].push(row)
  }
  const external = holdings.filter(isGrouped).map(groupOfHolding)
  const dollars = external.filter(({ holding }) => holding && isDollar(holding))
  const cash = byValue([...groupRows(kinds.cash, symbolOf), ...dollars])
  const crypto = byValue([
    ...groupRows(kinds.crypto, (row) => (isAddedRow(row) ? tokenKey(row.token) : symbolOf(row))),
    ...external.filter((group) => !dollars.includes(group)),
  ])
  const earning = byValue(
    groupRows(kinds.earning, symbolOf).map((group) => ({
      ...group,
      earningOn: STAKED_VARIANTS[group.symbol.toUpperCase()] ?? group.symbol,
    })),
  )
  const memes = byValue(groupRows(kinds.memes, ({ token }) => tokenKey(token)))
  return {
    cash,
    earning,
    crypto,
    memes,
    cashUsd: sumGroupUsd(cash),
    cryptoUsd: sumGroupUsd(crypto) + sumGroupUsd(earning),
    memesUsd: sumGroupUsd(memes),
  }
}

export function sumGroupUsd(groups: readonly HoldingGroup[]): number {
  return groups.reduce((sum, { usd }) => sum + usd, 0)
}

/** On a network that the person added. Whoever set it up chose its coin's name, so it joins no other coin. */
export const isAddedRow = ({ chainId }: PortfolioRow): boolean => chainById(chainId) === undefined

type Kind = 'cash' | 'earning' | 'crypto' | 'memes'
type TokenId = { chainId: string; address: string }

function kindOf(row: PortfolioRow): Kind | undefined {
  const symbol = symbolOf(row)
  if (!isTrustedRow(row))
    return row.acquired || (row.usd ?? row.fakeUsd ?? 0) >= MEME_FROM_USD ? 'memes' : undefined
  if (isAddedRow(row)) return 'crypto'
  if (STABLECOIN_SYMBOLS.has(symbol)) return 'cash'
  return Object.hasOwn(STAKED_VARIANTS, symbol) ? 'earning' : 'crypto'
}

function groupRows(rows: readonly PortfolioRow[], keyOf: (row: PortfolioRow) => string): HoldingGroup[] {
  return [...groupBy(rows, keyOf)].map(([id, group]) => {
    const sorted = group.toSorted((a, b) => (b.usd ?? 0) - (a.usd ?? 0))
    const symbol = sorted[0]?.token.symbol ?? id
    return {
      id,
      symbol,
      name: symbol,
      usd: sorted.reduce((sum, row) => sum + (row.usd ?? 0), 0),
      amount: sorted.reduce((sum, row) => sum + row.ui, 0),
      change24h: weightedChange(sorted, 'change24h'),
      rows: sorted,
      chains: [...new Set(sorted.map(({ chainId }) => chainId))],
    }
  })
}

/** Private coins and Quantus have places of their own; a NEAR token that nobody added may be a trap. */
function isGrouped(holding: ExternalHolding): boolean {
  if (!holding.amount || holding.amount < 0 || holding.nearUnverified) return false
  return !isPrivateCoinHolding(holding) && !isNativeCoin(holding, 'QTC')
}

function groupOfHolding(holding: ExternalHolding): HoldingGroup {
  const { symbol, name, usd, amount } = holding
  return {
    id: `ext:${holdingKey(holding)}`,
    symbol,
    name,
    usd: usd ?? 0,
    amount: amount ?? 0,
    change24h: null,
    rows: [],
    chains: [],
    holding,
  }
}

/** On Starknet and among tokens that were only found, a name alone makes no dollar. */
function isDollar(holding: ExternalHolding): boolean {
  const { symbol, starknetToken } = holding
  if (starknetToken && !coreStarknetToken(starknetToken.address)) return false
  return (
    STABLECOIN_SYMBOLS.has(symbol.toUpperCase()) && (starknetToken !== undefined || isVettedHolding(holding))
  )
}

const byValue = (groups: HoldingGroup[]) => groups.toSorted((a, b) => b.usd - a.usd)
const symbolOf = ({ token }: PortfolioRow) => token.symbol.toUpperCase()

function tokenKey({ chainId, address }: TokenId): string {
  return `${chainId}:${address.toLowerCase()}`
}
