// Exchanges credit a deposit by its memo or tag: what each network allows there.

import { transactionT as t } from '#app/i18n/transactionTexts.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

export type MemoKind = 'xrp' | 'stellar' | 'cosmos' | 'ton'

export interface MemoRule {
  readonly label: string
  readonly placeholder: string
  readonly hint: string
  readonly numeric: boolean
  /** Digits of a numeric tag, UTF-8 bytes of a text. */
  readonly maxLength: number
}

const MAX_TAG = 0xffff_ffff

export const MEMO_RULES: Readonly<Record<MemoKind, MemoRule>> = {
  xrp: rule('xrp', 'number', 10),
  stellar: rule('memo', 'stellar', 28),
  cosmos: rule('memo', 'number', 256),
  ton: rule('ton', 'number', 120),
}

/** Getters, so that the texts follow the current language. */
function rule(name: 'xrp' | 'memo' | 'ton', placeholder: 'number' | 'stellar', maxLength: number): MemoRule {
  return {
    get label() {
      return t(`memo.${name}.label`)
    },
    get placeholder() {
      return t(`memo.placeholder.${placeholder}`)
    },
    get hint() {
      return t(`memo.${name}.hint`)
    },
    numeric: name === 'xrp',
    maxLength,
  }
}

/** As exchanges read it: Chinese, Japanese and Korean keyboards can write １２３ for 123. */
export const plainMemo = (typed: string): string =>
  typed.replace(/[０-９]/g, (digit) => digit.normalize('NFKC'))

export function validateMemo(kind: MemoKind, text: string): { ok: true } | { ok: false; error: string } {
  const error = faultOf(kind, text.trim())
  return error === undefined ? { ok: true } : { ok: false, error }
}

function faultOf(kind: MemoKind, memo: string): string | undefined {
  const { numeric, maxLength: max } = MEMO_RULES[kind]
  if (numeric) {
    if (/\D/.test(memo)) return t('memo.err.notNumber')
    return Number(memo) > MAX_TAG ? t('memo.err.tagTooLarge') : undefined
  }
  if (utf8ToBytes(memo).length <= max) return undefined
  return t(kind === 'ton' ? 'memo.err.tooLong.ton' : 'memo.err.tooLong.memo', { max })
}

export const isMemoBlank = (text: string): boolean => text.trim() === ''

export function memoMissingText(kind: MemoKind): string {
  return t(kind === 'xrp' || kind === 'ton' ? `memo.missing.${kind}` : 'memo.missing.memo')
}
