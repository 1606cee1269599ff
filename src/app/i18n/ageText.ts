import { defineDictionary } from './defineDictionary.ts'

const { t } = defineDictionary({
  en: { 'age.seconds': '{n} s', 'age.minutes': '{n} min', 'age.hours': '{n} h', 'age.days': '{n} days' },
  zh: { 'age.seconds': '{n} 秒', 'age.minutes': '{n} 分钟', 'age.hours': '{n} 小时', 'age.days': '{n} 天' },
  ja: { 'age.seconds': '{n}秒', 'age.minutes': '{n}分', 'age.hours': '{n}時間', 'age.days': '{n}日' },
  ko: { 'age.seconds': '{n}초', 'age.minutes': '{n}분', 'age.hours': '{n}시간', 'age.days': '{n}일' },
})

/** How old something is, for a sentence; a minute at least. */
export function ageText(ms: number): string {
  const minutes = Math.max(1, Math.round(ms / 60_000))
  if (minutes < 90) return t('age.minutes', { n: minutes })
  const hours = Math.round(minutes / 60)
  return hours < 48 ? t('age.hours', { n: hours }) : t('age.days', { n: Math.round(hours / 24) })
}

/** How long something will take, as far as anybody knows: "≈ 12 s", "≈ 3 min". */
export function aboutTime(seconds: number | null | undefined): string {
  if (seconds === null || seconds === undefined) return '—'
  return `≈ ${seconds < 90 ? t('age.seconds', { n: Math.max(1, Math.round(seconds)) }) : ageText(seconds * 1000)}`
}
