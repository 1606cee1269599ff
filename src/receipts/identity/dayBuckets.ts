/*
 * Counts feedback by verdict in thirty UTC days, the oldest first, with zeros for days without
 * any.
 */
import type { FeedbackEntry } from './scanFeedback.ts'

export interface DayBucket {
  /** The UTC date, as 2026-03-05. */
  readonly day: string
  readonly approved: number
  readonly declined: number
  readonly other: number
}

const DAY_MS = 86_400_000
const DAYS = 30

/** The feedback of the last days, today included. */
export function dayBuckets(entries: readonly FeedbackEntry[], nowMs: number): DayBucket[] {
  const today = Math.floor(nowMs / DAY_MS)
  const counts = Array.from({ length: DAYS }, () => ({ approved: 0, declined: 0, other: 0 }))
  for (const { verdict, timestamp } of entries) {
    // Block time is in seconds. Today lands on index 29 and 29 days ago on 0; a day earlier gives
    // -1, where there is no bucket, and the entry is dropped.
    const bucket = counts[Math.floor((timestamp * 1000) / DAY_MS) - today + DAYS - 1]
    if (bucket) bucket[verdict] += 1
  }
  return counts.map((count, at) => ({
    day: new Date((today - DAYS + 1 + at) * DAY_MS).toISOString().slice(0, 10),
    ...count,
  }))
}
