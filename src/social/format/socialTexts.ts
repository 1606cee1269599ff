// The short forms that all social screens share. Addresses are written by `shortAddress` of `#lib/format/address.ts`.

import { defineDictionary, useLocaleStore } from '#app/i18n/defineDictionary.ts'

const { t } = defineDictionary({
  en: { now: 'now', minutes: '{n}m', hours: '{n}h', days: '{n}d' },
  zh: { now: '刚刚', minutes: '{n} 分钟', hours: '{n} 小时', days: '{n} 天' },
  ja: { now: 'たった今', minutes: '{n}分', hours: '{n}時間', days: '{n}日' },
  ko: { now: '방금', minutes: '{n}분', hours: '{n}시간', days: '{n}일' },
})

const MINUTE = 60
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR
const KIB = 1024

/** A post's id for people: 0x1234567890…90abcdef. */
export function shortId(id: string): string {
  return `${id.slice(0, 12)}…${id.slice(-8)}`
}

/** The beginning of a post's text, to know it by. */
export const excerptOf = (text: string): string =>
  text.length > 40 ? `${[...text].slice(0, 39).join('')}…` : text || '…'

/** How old a post is: now, 5m, 3h, 12d, then the date. */
export function timeAgo(unixSeconds: number, nowMs: number = Date.now()): string {
  const age = Math.max(0, Math.floor(nowMs / 1000) - unixSeconds)
  if (age < MINUTE) return t('now')
  if (age < HOUR) return t('minutes', { n: Math.floor(age / MINUTE) })
  if (age < DAY) return t('hours', { n: Math.floor(age / HOUR) })
  if (age < 30 * DAY) return t('days', { n: Math.floor(age / DAY) })
  return new Date(unixSeconds * 1000).toLocaleDateString(useLocaleStore.getState().locale)
}

/** An amount of MON without its symbol: 0, <0.0001, 0.5000, 12.35, 1,235. */
export function formatMon(wei: bigint): string {
  const mon = Number(wei) / 1e18
  if (mon === 0) return '0'
  if (mon < 0.0001) return '<0.0001'
  if (mon < 1) return mon.toFixed(4)
  return mon < 100 ? mon.toFixed(2) : Math.round(mon).toLocaleString()
}

/** In binary units, as posts are limited: 1023 B, 10.0 KB, 5.0 MB. */
export function formatBytes(bytes: number): string {
  if (bytes < KIB) return `${bytes} B`
  if (bytes < KIB * KIB) return `${(bytes / KIB).toFixed(bytes < 10 * KIB ? 1 : 0)} KB`
  return `${(bytes / KIB / KIB).toFixed(bytes < 10 * KIB * KIB ? 1 : 0)} MB`
}

const COMPACT = new Intl.NumberFormat('en-US', { notation: 'compact' })

/** How often a post was liked: 999, 1.2K, 12K, 1.5M. */
export const compactCount = (count: number): string => COMPACT.format(count)
