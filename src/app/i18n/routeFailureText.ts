import { isUserError } from '#lib/UserError.ts'

import { errorT } from './errorDictionary.ts'
import { errorTexts } from './errorTexts.ts'
import { humanizeError } from './humanizeError.ts'

/** Says why no route could be taken from one coin to another, `pair`, and what to try instead. */
export function routeFailureText(error: unknown, pair: string, hint: string = errorT('routeHint')): string {
  const said = /reverted in simulation/i.test(errorTexts(error).first) ? '' : humanizeError(error, '')
  if (said === '') return errorT('routeNone', { pair, hint })
  return isUserError(error) ? errorT('routeReason', { pair, reason: said.replace(/[.。]$/, ''), hint }) : said
}
