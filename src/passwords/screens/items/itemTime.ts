import { pageLanguage } from '#lib/format/time.ts'

export const itemTime = (ms: number): string =>
  new Date(ms).toLocaleString(pageLanguage(), { dateStyle: 'medium', timeStyle: 'short', hourCycle: 'h23' })
