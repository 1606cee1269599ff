/*
 * Works out the realised profit and the number of trades of one ISO week from swap records. The
 * cost basis is built twice from the earliest record on, up to the week's end and up to its start,
 * and the difference is the week's profit. Trades of earlier weeks thus still count towards the
 * basis.
 */
import { isoWeekRange } from '#core/social/records/isoWeek.ts'
import { type CostTrade, buildCostBasis } from '#portfolio/activity/core/costBasis.ts'
import { allSwaps, type SwapRecord } from '#portfolio/activity/swapRecords.ts'

export interface WeeklyPnl {
  readonly cents: number
  readonly trades: number
}

/** By the swaps of this device in one ISO week. Rejects when they can't be read: people sign this figure. */
export async function weeklyPnl(period: string): Promise<WeeklyPnl | undefined> {
  return pnlOfWeek(await allSwaps(), period)
}

export function pnlOfWeek(records: readonly SwapRecord[], period: string): WeeklyPnl | undefined {
  const week = isoWeekRange(period)
  if (!week) return undefined
  const [start, end] = week.map((seconds) => seconds * 1000) as [number, number]
  const trades = records.flatMap((record) => tradeOf(record) ?? [])
  const realisedBefore = (time: number) =>
    [...buildCostBasis(trades.filter(({ ts }) => ts < time)).values()].reduce(
      (sum, { realizedPnl }) => sum + realizedPnl,
      0,
    )
  // With 150.25 realised by the end and 100 by the start, this gives 5025. A tiny loss rounds to
  // -0, which `|| 0` turns into plain 0.
  const cents = Math.round((realisedBefore(end) - realisedBefore(start)) * 100)
  return { cents: cents || 0, trades: trades.filter(({ ts }) => ts >= start && ts < end).length }
}

/** A record may have seconds or milliseconds. */
function tradeOf({
  ts,
  inAmount,
  outAmount,
  usdValue,
  failed,
  ...symbols
}: SwapRecord): CostTrade | undefined {
  if (failed || inAmount === undefined || outAmount === undefined || usdValue === undefined) return undefined
  // Above 1e11 a time is taken for milliseconds: 1700000000 becomes 1700000000000, and the latter
  // stays as it is.
  return { ...symbols, ts: ts > 1e11 ? ts : ts * 1000, inAmount, outAmount, usdValue, failed }
}
