import type { useSimpleT } from '#simple/texts.ts'

import type { SimpleSheet } from './sheet.ts'

const NAMES = {
  send: 'verb.send',
  request: 'verb.request',
  add: 'verb.add',
  earn: 'sheet.earn',
  mycard: 'sheet.card',
  you: 'nav.you',
  everything: 'nav.everything',
  ask: 'nav.ask',
} as const

export function sheetName(sheet: SimpleSheet, t: ReturnType<typeof useSimpleT>): string {
  if (sheet.k === 'asset') return sheet.line.name
  if (sheet.k === 'stock') return sheet.row.token.name
  return t(NAMES[sheet.k])
}
