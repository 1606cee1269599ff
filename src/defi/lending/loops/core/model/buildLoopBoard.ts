import { KIND_FAMILIES, LOOP_FEE_BPS, LOOP_KINDS, type LoopKind } from '#defi/lending/loops/core/loopKinds.ts'
import type { LoopMarket } from '#defi/lending/loops/core/LoopMarket.ts'
import { isStableDebt } from '#defi/lending/loops/core/marketFigures.ts'

import { type CloseOption, closeOptions } from './closeOptions.ts'
import { evaluateLoop, type LoopPick } from './evaluateLoop.ts'
import { LEAST_LEVERAGE, type RiskProfile } from './leverage.ts'
import { payoutPreview } from './projections.ts'
import { type BorrowBackQuote, quoteBorrowBack } from './quoteBorrowBack.ts'
import { maxLeverage } from './quoteLoop.ts'

export interface BoardEntry {
  readonly kind: LoopKind
  readonly pick: LoopPick
  readonly close: readonly CloseOption[]
  readonly borrowBack?: BorrowBackQuote
  readonly payout?: ReturnType<typeof payoutPreview>
}

export type LoopBoard = Readonly<Record<LoopKind, readonly BoardEntry[]>>

type BoardOptions = {
  /** In each market's debt token, unless `equityOf` says. */
  readonly equity: number
  readonly equityOf?: (market: LoopMarket) => number
  readonly profile: RiskProfile
  readonly horizonDays: number
  readonly zelvarFeeBps?: number
  /** In place of the suggested one. */
  readonly leverage?: number
} & ({ readonly maxAgeMs: number; readonly now: number } | { readonly maxAgeMs?: undefined })

export const netAprOf = ({ borrowBack, pick }: Pick<BoardEntry, 'borrowBack' | 'pick'>): number =>
  borrowBack?.netApr ?? pick.quote.apr.net

/** The best markets for each kind of loop, best first. */
export function buildLoopBoard(markets: readonly LoopMarket[], options: BoardOptions, top = 3): LoopBoard {
  const fresh = markets.filter(
    ({ asOf = -Infinity }) => options.maxAgeMs === undefined || options.now - asOf <= options.maxAgeMs,
  )
  const bestOf = (kind: LoopKind): readonly BoardEntry[] =>
    fresh
      .filter((market) => accepts(kind, market))
      .flatMap((market) => judge(kind, market, options) ?? [])
      .toSorted((a, b) => b.pick.score - a.pick.score)
      .slice(0, top)
      .map((entry) => ({ ...entry, kind, close: closeOptions(entry.pick.market, entry.pick.quote) }))
  return Object.fromEntries(LOOP_KINDS.map((kind) => [kind, bestOf(kind)])) as LoopBoard
}

const accepts = (kind: LoopKind, market: LoopMarket) =>
  KIND_FAMILIES[kind].includes(market.family) && (kind !== 'stable-loop' || isStableDebt(market))

function judge(
  kind: LoopKind,
  market: LoopMarket,
  options: BoardOptions,
): Omit<BoardEntry, 'kind' | 'close'> | undefined {
  const { profile, horizonDays, zelvarFeeBps = LOOP_FEE_BPS[kind] } = options
  const equity = options.equityOf?.(market) ?? options.equity
  if (!(equity > 0)) return undefined
  const pickAt = (leverage: number | undefined) =>
    evaluateLoop(market, equity, profile, { zelvarFeeBps, horizonDays, leverage })

  if (kind === 'stack')
    return market.collateral.supplyApr + market.collateral.incentiveApr > 0 ? { pick: pickAt(1) } : undefined
  if (kind === 'borrow-back') {
    const borrowBack = quoteBorrowBack(market, equity, { profile, zelvarFeeBps })
    if (!(borrowBack.monInHand > 0) || borrowBack.warnings.includes('exceeds-market-capacity'))
      return undefined
    const pick = pickAt(1)
    const score = borrowBack.netApr - 0.0005 * pick.risk + 0.01 * borrowBack.liquidShare
    return { pick: { ...pick, score }, borrowBack }
  }
  if (maxLeverage(market.ltv) <= LEAST_LEVERAGE) return undefined
  const pick = pickAt(options.leverage)
  const { leverage, fitsCapacity, warnings } = pick.quote
  const isWorthIt = leverage > LEAST_LEVERAGE && pick.edge > 0
  if (!isWorthIt || !fitsCapacity || warnings.includes('liquidation-imminent')) return undefined
  return kind === 'loop-payout' ? { pick, payout: payoutPreview(pick.quote) } : { pick }
}
