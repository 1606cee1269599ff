/** How long ago in the fewest letters: 40s, 12m, 3h 5m, 2d. */
export function formatAge(ms: number): string {
  const seconds = Math.max(0, Math.floor(ms / 1000))
  if (seconds < 60) return `${seconds}s`
  const minutes = Math.floor(seconds / 60)
  if (minutes < 60) return `${minutes}m`
  const hours = Math.floor(minutes / 60)
  return hours < 24 ? `${hours}h ${minutes % 60}m` : `${Math.floor(hours / 24)}d`
}

/** The language that the page is shown in. A worker has no page, and takes the device's. */
export const pageLanguage = (): string | undefined => globalThis.document?.documentElement.lang || undefined

/** A moment in seconds since 1970, as the page's language writes it: Mar 5, 14:02. */
export function formatUnixTime(seconds: number): string {
  return new Date(seconds * 1000).toLocaleString(pageLanguage(), {
    month: 'short',
    day: 'numeric',
    hour: '2-digit',
    minute: '2-digit',
    hourCycle: 'h23',
  })
}

/** When something was last known: 14:02, and with its day when that isn't today. */
export function formatClock(ms: number, now = Date.now()): string {
  if (new Date(ms).toDateString() !== new Date(now).toDateString()) return formatUnixTime(ms / 1000)
  return new Date(ms).toLocaleTimeString(undefined, { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' })
}
