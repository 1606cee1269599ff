const DAY = 86_400
const WEEK = 7 * DAY
const LABEL = /^(20\d\d)-W(0[1-9]|[1-4]\d|5[0-3])$/

/** The ISO 8601 week in UTC, as "2026-W01". A week belongs to the year of its Thursday. */
export function isoWeekOf(unixSeconds: number): string {
  const thursday = mondayOf(unixSeconds) + 3 * DAY
  const year = new Date(thursday * 1000).getUTCFullYear()
  const week = Math.floor((thursday - Date.UTC(year, 0, 1) / 1000) / WEEK) + 1
  return `${year}-W${String(week).padStart(2, '0')}`
}

/** From Monday 00:00 UTC up to the next, in unix seconds. Null also for week 53 of a year that has none. */
export function isoWeekRange(label: string): [start: number, end: number] | null {
  const [, year, week] = LABEL.exec(label) ?? []
  if (!year) return null
  const start = mondayOf(Date.UTC(Number(year), 0, 4) / 1000) + (Number(week) - 1) * WEEK
  return isoWeekOf(start) === label ? [start, start + WEEK] : null
}

function mondayOf(unixSeconds: number): number {
  // Unix time began on a Thursday.
  return Math.floor((unixSeconds + 3 * DAY) / WEEK) * WEEK - 3 * DAY
}
