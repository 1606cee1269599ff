/** For each bucket, in lower case, how many of its listed blocks have been read. */
export type MailCursors = Readonly<Record<string, number>>

const MAIL_SCAN_WINDOW = 512

/** A cursor never moves back. */
export function mergeMailCursors(stored: MailCursors, counts: MailCursors): MailCursors {
  const merged = { ...stored }
  for (const [bucket, count] of Object.entries(counts)) {
    const key = bucket.toLowerCase()
    merged[key] = Math.max(merged[key] ?? 0, count)
  }
  return merged
}

/** The part of a bucket's block list that one pass reads; null when there is nothing new. */
export function mailScanWindow(
  from: number,
  to: number,
  limit = MAIL_SCAN_WINDOW,
): { from: number; limit: number } | null {
  return to > from ? { from, limit: Math.min(limit, to - from) } : null
}
