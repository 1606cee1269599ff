import { errorT } from './errorDictionary.ts'
import { firstErrorLine } from './firstErrorLine.ts'
import { humanizeError } from './humanizeError.ts'

/** Says why no route could be taken from one coin to another, `pair`, and what to try instead. */
export function routeFailureText(reason: string, pair: string, hint: string = errorT('routeHint')): string {
  const said = /reverted in simulation/i.test(reason) ? '' : humanizeError(reason, '')
  if (said === '') return errorT('routeNone', { pair, hint })
  if (said !== firstErrorLine(reason)) return said
  return errorT('routeReason', { pair, reason: reason.replace(/\.$/, ''), hint })
}
