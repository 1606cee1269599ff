import { UNKNOWN } from './englishNumber.ts'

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

const TIME = { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' } as const
const DAY = { month: 'short', day: 'numeric' } as const
const DAY_AND_TIME = { ...DAY, ...TIME } as const

/** Making one takes longer than drawing the row that it is for, and a conversation has thousands. */
const formats = new Map<string, Intl.DateTimeFormat>()

function written(ms: number, language: string | undefined, options: Intl.DateTimeFormatOptions): string {
  if (Number.isNaN(new Date(ms).getTime())) return UNKNOWN
  const key = [language, new Date().getTimezoneOffset(), ...Object.keys(options)].join(' ')
  const format = formats.get(key) ?? new Intl.DateTimeFormat(language, options)
  formats.set(key, format)
  return format.format(ms)
}

/** A moment in seconds since 1970, as the page's language writes it: Mar 5, 14:02. */
export const formatUnixTime = (seconds: number): string =>
  written(seconds * 1000, pageLanguage(), DAY_AND_TIME)

/** Mar 5, and with its year when that isn't this one. */
export function formatDay(ms: number): string {
  const isThisYear = new Date(ms).getFullYear() === new Date().getFullYear()
  return written(ms, pageLanguage(), isThisYear ? DAY : { ...DAY, year: 'numeric' })
}

/** When something was last known: 14:02, and with its day when that isn't today. */
export function formatClock(ms: number): string {
  const isToday = new Date(ms).toDateString() === new Date().toDateString()
  return isToday ? written(ms, undefined, TIME) : formatUnixTime(ms / 1000)
}
