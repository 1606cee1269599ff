/*
 * Turns a timestamp into words such as seconds, minutes or hours ago, measured against a clock
 * that `useNow` renews every 30 seconds.
 */
import { pageLanguage } from '#lib/format/time.ts'
import { useKovraT } from '#passwords/screens/texts.ts'

import { useNow } from './useNow.ts'

const REFRESH_MS = 30_000

/** Says how long ago something was, and draws its screen again as time passes. */
export function useRelativeTime(): (atMs: number | null) => string {
  const t = useKovraT()
  const now = useNow(REFRESH_MS)
  return (atMs) => {
    if (atMs === null) return t('ago.never')
    // A time slightly ahead of `now` counts as zero seconds, so it reads as just now and not as a
    // negative age.
    const seconds = Math.max(0, Math.round((now - atMs) / 1000))
    const minutes = Math.round(seconds / 60)
    // Each unit is rounded from the rounded one before: 3570 seconds give 60 minutes, hence 1
    // hour, and 1410 minutes give 24 hours, hence a date.
    const hours = Math.round(minutes / 60)
    if (seconds < 10) return t('ago.now')
    if (seconds < 60) return t('ago.seconds', { n: seconds })
    if (minutes < 60) return t('ago.minutes', { n: minutes })
    return hours < 24 ? t('ago.hours', { n: hours }) : new Date(atMs).toLocaleDateString(pageLanguage())
  }
}
