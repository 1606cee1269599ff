import { defineDictionary } from './defineDictionary.ts'

const { t } = defineDictionary({
  en: { 'ago.now': 'now', 'ago.minutes': '{n} min ago', 'ago.hours': '{n} h ago', 'ago.days': '{n} d ago' },
  zh: { 'ago.now': '刚刚', 'ago.minutes': '{n} 分钟前', 'ago.hours': '{n} 小时前', 'ago.days': '{n} 天前' },
  ja: { 'ago.now': 'たった今', 'ago.minutes': '{n}分前', 'ago.hours': '{n}時間前', 'ago.days': '{n}日前' },
  ko: { 'ago.now': '방금', 'ago.minutes': '{n}분 전', 'ago.hours': '{n}시간 전', 'ago.days': '{n}일 전' },
})

/** When something was, for a row: now, 3 min ago. */
export function agoText(atMs: number, now = Date.now()): string {
  const seconds = Math.max(0, Math.floor((now - atMs) / 1000))
  if (seconds < 60) return t('ago.now')
  if (seconds < 3600) return t('ago.minutes', { n: Math.floor(seconds / 60) })
  if (seconds < 86_400) return t('ago.hours', { n: Math.floor(seconds / 3600) })
  return t('ago.days', { n: Math.floor(seconds / 86_400) })
}
