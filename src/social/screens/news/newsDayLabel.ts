import { useLocaleStore } from '#app/i18n/defineDictionary.ts'

import { newsT } from './texts.ts'

const DAY_MS = 86_400_000

/** "Today", "Yesterday", then the date, by the device's own midnight. `at` in unix seconds. */
export function newsDayLabel(at: number, nowMs = Date.now()): string {
  // A day with a clock change is an hour longer or shorter.
  const days = Math.round((midnightBefore(nowMs) - midnightBefore(at * 1000)) / DAY_MS)
  if (days <= 0) return newsT('news.today')
  if (days === 1) return newsT('news.yesterday')
  return new Date(at * 1000).toLocaleDateString(useLocaleStore.getState().locale, {
    weekday: 'long',
    month: 'short',
    day: 'numeric',
  })
}

const midnightBefore = (ms: number) => new Date(ms).setHours(0, 0, 0, 0)
