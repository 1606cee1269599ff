// What auto-trade has spent in the last 24 hours. The daily cap fails closed: what can't be counted doesn't run.

import { ordersKeys } from '#config/storageKeys/orders.ts'
import { asRecord } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { writeLocalList } from '#lib/localList.ts'
import { randomId } from '#lib/randomId.ts'

import { autoTradeT as t } from './texts.ts'

const DAY_MS = 86_400_000
const ROUNDING_USD = 1e-9

interface AutoTradeSpend {
  readonly ts: number
  readonly usd: number
  readonly id: string
}

type Refused = { ok: false; reason: string }

/** The entries that still count; nothing when the log can't be read. */
function readAutoTradeSpend(now: number): AutoTradeSpend[] | undefined {
  const log: unknown = attempt(() => JSON.parse(localStorage.getItem(ordersKeys.autoTradeSpend) ?? '[]'))
  const isFresh = (entry: unknown): entry is AutoTradeSpend => {
    const { ts, usd } = asRecord(entry)
    return typeof ts === 'number' && typeof usd === 'number' && usd >= 0 && now - ts < DAY_MS
  }
  return Array.isArray(log) ? log.filter(isFresh) : undefined
}

const write = (log: readonly AutoTradeSpend[]) =>
  attempt(() => writeLocalList(ordersKeys.autoTradeSpend, log))

export function checkAutoTradeDailyCap(
  usd: number | null,
  cap: number,
): { ok: true; remainingUsd: number } | Refused {
  if (!Number.isFinite(cap) || cap <= 0) return { ok: false, reason: t('noCap') }
  if (usd === null || !Number.isFinite(usd) || usd <= 0) return { ok: false, reason: t('unpriced') }
  const log = readAutoTradeSpend(Date.now())
  if (!log) return { ok: false, reason: t('noLog') }
  const spent = log.reduce((sum, entry) => sum + entry.usd, 0)
  if (spent + usd <= cap + ROUNDING_USD) return { ok: true, remainingUsd: cap - spent - usd }
  const [total, left] = [(spent + usd).toFixed(2), Math.max(0, cap - spent).toFixed(2)]
  return { ok: false, reason: t('overCap', { total, cap, left }) }
}

/** Checks the cap and counts the trade against it. It is `ok` only when the entry was read back. */
export function recordAutoTradeSpend(usd: number, cap: number): { ok: true; id: string } | Refused {
  const check = checkAutoTradeDailyCap(usd, cap)
  if (!check.ok) return check
  const [ts, id] = [Date.now(), randomId()]
  const log = readAutoTradeSpend(ts)
  if (log) write([...log, { ts, usd, id }])
  return readAutoTradeSpend(ts)?.some((entry) => entry.id === id)
    ? { ok: true, id }
    : { ok: false, reason: t('noLog') }
}

/** Only for a trade that surely didn't happen. */
export function releaseAutoTradeSpend(id: string): void {
  const log = readAutoTradeSpend(Date.now())
  if (log) write(log.filter((entry) => entry.id !== id))
}
