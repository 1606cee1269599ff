// Which two coins the swap form starts with.

import { isOffered } from '#portfolio/core/isOffered.ts'
import { spendableAfterReserve } from '#core/chains/gasReserve.ts'
import { balanceKey, isSameAsset } from '#core/chains/nativeToken.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { BUNDLED_TOKENS, tokensForChain } from '#portfolio/core/bundledTokens.ts'
import type { PortfolioRow, PortfolioToken } from '#portfolio/core/portfolio.ts'
import { isPegged } from '#portfolio/core/stablecoins.ts'

export interface SwapToken extends PortfolioToken {
  /** Its decimals are a search result's guess. */
  readonly unchecked?: boolean
}

export interface SwapPair {
  readonly from: SwapToken
  readonly to: SwapToken
}

export interface Prefill {
  readonly initial?: PortfolioRow | undefined
  readonly initialTo?: string | undefined
  readonly initialToToken?: PortfolioToken | undefined
}

/** Nobody wants to begin with what is less than this part of their largest holding. */
const DUST_SHARE = 0.05

type Located = Pick<PortfolioToken, 'chainId' | 'address'>

export function isSameToken(a: Located, b: Located): boolean {
  return isSameAsset({ chainId: a.chainId, token: a.address }, { chainId: b.chainId, token: b.address })
}

/** Whether both mean the same balance. */
export const isSameBalance = (a: Located, b: Located): boolean =>
  balanceKey(a.chainId, a.address) === balanceKey(b.chainId, b.address)

export const hasSymbol = ({ symbol }: PortfolioToken, wanted: string): boolean =>
  symbol.toLowerCase() === wanted.trim().toLowerCase()

const isDollar = ({ symbol }: PortfolioToken) => isPegged(symbol)

/** The most valuable first: no copies, and no dust that strangers sent. */
export function swapSourceRows(rows: readonly PortfolioRow[]): PortfolioRow[] {
  return rows.filter((row) => row.raw > 0n && isOffered(row)).toSorted((a, b) => (b.usd ?? 0) - (a.usd ?? 0))
}

/** Somebody proposes all that there is, as a stop does: like "Max" it then follows the balance, and what the fee takes now. */
export const proposesAll = (amount: string, held: PortfolioRow | undefined): boolean =>
  held !== undefined && amount === amountText(spendableAfterReserve(held), held.token.decimals)

/** `rows` are those offered to spend; `home` is the home base's id. */
export function initialPair(
  rows: readonly PortfolioRow[],
  home: string,
  { initial, initialTo = '', initialToToken }: Prefill = {},
): SwapPair {
  const native = tokensForChain(home)[0] as PortfolioToken
  const dollar = tokensForChain(home).find((one) => one.address !== 'native' && isDollar(one)) ?? native
  const most = Math.max(...rows.map(({ usd }) => usd ?? 0))
  const pool = rows.filter(({ usd }) => (usd ?? 0) >= most * DUST_SHARE)
  const usual = pool.find(({ chainId }) => chainId === home) ?? pool[0]
  const others = initialToToken ? pool.filter(({ token }) => !isSameToken(token, initialToToken)) : []
  // On its own network a coin is had at once and for the lowest fees.
  const other = others.find(({ chainId }) => chainId === initialToToken?.chainId) ?? others[0]
  const from = (initial ?? other ?? usual)?.token ?? native

  const isWanted = (token: PortfolioToken) => hasSymbol(token, initialTo) && !isSameToken(token, from)
  const curated = BUNDLED_TOKENS.filter(isWanted)
  const named =
    curated.find(({ chainId }) => chainId === from.chainId) ??
    curated.find(({ chainId }) => chainId === home) ??
    curated[0] ??
    rows.find(({ token }) => isWanted(token))?.token
  return { from, to: initialToToken ?? named ?? (isSameToken(from, dollar) ? native : dollar) }
}
