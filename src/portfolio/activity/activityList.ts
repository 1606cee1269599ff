import { LOCALES, type Locale } from '#app/i18n/defineDictionary.ts'

import type { ActivityKind, ActivityRow } from './activityRow.ts'

export interface ActivityFilter {
  kind: ActivityKind | 'all'
  /** A network's id, or "all". */
  chainId: string
  q: string
}

export function filterActivity(
  rows: readonly ActivityRow[],
  { kind, chainId, q }: ActivityFilter,
  nameOf: (row: ActivityRow) => string | undefined,
): ActivityRow[] {
  const wanted = q.trim().toLowerCase()
  return rows.filter(
    (row) =>
      (kind === 'all' || row.kind === kind) &&
      (chainId === 'all' || row.chainId === chainId) &&
      (wanted === '' ||
        [
          nameOf(row) ?? '',
          row.counterparty ?? '',
          row.hash,
          row.chainName,
          row.symbol,
          row.title,
          row.site ?? '',
        ]
          .join(' ')
          .toLowerCase()
          .includes(wanted)),
  )
}

/** What this wallet did, and sums that moved. Calls without an amount say little. */
export function pickPreviewRows(rows: readonly ActivityRow[], count: number): ActivityRow[] {
  const moved = ({ amountUi, status }: ActivityRow) =>
    amountUi !== null && amountUi > 0 && status !== 'failed' && status !== 'replaced'
  return rows.filter((row) => row.source === 'this wallet' || moved(row)).slice(0, count)
}

export interface ActivityDay {
  label: string
  rows: ActivityRow[]
}

/** Headings for a day that aren't its date. */
export interface DayTexts {
  today: string
  yesterday: string
  unknown: string
}

/** In the device's own time. `rows` come sorted, so each day is one group. */
export function groupActivityByDay(
  rows: readonly ActivityRow[],
  locale: Locale,
  texts: DayTexts,
  now = Date.now(),
): ActivityDay[] {
  const language = locale === 'en' ? 'en-US' : LOCALES.find(({ code }) => code === locale)?.html
  const date = new Intl.DateTimeFormat(language, { month: 'short', day: 'numeric', year: 'numeric' })
  const yesterday = new Date(now)
  yesterday.setDate(yesterday.getDate() - 1)
  const special = new Map([
    [yesterday.toDateString(), texts.yesterday],
    [new Date(now).toDateString(), texts.today],
  ])
  const days: ActivityDay[] = []
  for (const row of rows) {
    const { timestamp } = row
    const label =
      timestamp === 0
        ? texts.unknown
        : (special.get(new Date(timestamp).toDateString()) ?? date.format(timestamp))
    const last = days.at(-1)
    if (last?.label === label) last.rows.push(row)
    else days.push({ label, rows: [row] })
  }
  return days
}
