/**
 * Holds the idle times on offer, in milliseconds, and puts such a time into words.
 */
const MINUTE_MS = 60_000

/** What the settings offer; 0 is never. */
export const AUTO_LOCK_CHOICES_MS = [1, 5, 15, 30, 60, 0].map((minutes) => minutes * MINUTE_MS)

/** "5 minutes", "1 hour". */
export function idleTimeText(ms: number): string {
  const counted = (count: number, unit: string) => `${count} ${unit}${count === 1 ? '' : 's'}`
  if (ms % (60 * MINUTE_MS) === 0) return counted(ms / (60 * MINUTE_MS), 'hour')
  // 90 minutes isn't a whole hour, so it stays "90 minutes"; 1500 ms rounds up to "2 seconds".
  return ms % MINUTE_MS === 0 ? counted(ms / MINUTE_MS, 'minute') : counted(Math.ceil(ms / 1000), 'second')
}
