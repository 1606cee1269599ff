import { translate } from '#app/i18n/defineDictionary.ts'
import { UserError } from '#lib/UserError.ts'

import { ENGLISH_SOURCE_ERRORS as en, type sourceErrorDict } from './errorTexts.ts'

type CodeOf<Key> = Key extends `err.${infer Code}` ? Code : never
export type SourceErrorCode = CodeOf<keyof typeof en>
type Vars = Readonly<Record<string, string | number>>

/** The codes that have a text in every language. */
export const SOURCE_ERROR_CODES: readonly string[] = Object.keys(en).map((key) => key.slice('err.'.length))

const english = (code: SourceErrorCode, vars?: Vars) =>
  translate({ en, zh: en, ja: en, ko: en }, 'en', `err.${code}`, vars)

/** An expected failure of an outside network. Its message is the code's English text, unless one says more. */
export class SourceError extends UserError<SourceErrorCode> {
  override readonly name = 'SourceError'
  /** The HTTP answer's, or 0. */
  readonly status: number
  readonly vars: Vars

  constructor(code: SourceErrorCode, vars: Vars = {}, { status = 0, message = english(code, vars) } = {}) {
    super(message, { code })
    this.status = status
    this.vars = vars
  }
}

/** A failure as it is kept in state, so that it can be shown in the language of the moment. */
export interface SourceErrorInfo {
  readonly message: string
  readonly code?: string
  readonly vars?: Vars
}

/** Whatever else was thrown may quote a request or an answer, so none of it is kept. */
export function sourceErrorInfo(error: unknown): SourceErrorInfo {
  if (!(error instanceof SourceError)) return { message: english('silent'), code: 'silent' }
  const { message, code, vars } = error
  return code ? { message, code, vars } : { message }
}

/** Whether the network may have done what was asked all the same: no answer came, or one that says nothing. */
export const mayHaveArrived = (error: unknown): boolean =>
  !(error instanceof SourceError) || error.status >= 500 || error.code === 'notJson'

export function sourceErrorText(
  t: typeof sourceErrorDict.t,
  info: SourceErrorInfo | undefined,
  fallback = '',
): string {
  if (info?.code === undefined || !SOURCE_ERROR_CODES.includes(info.code)) return info?.message || fallback
  const say = t as (key: string, vars: Vars | undefined) => string
  return say(`err.${info.code}`, info.vars)
}
