import { errorT } from '#app/i18n/errorDictionary.ts'
import type { UserError } from '#lib/UserError.ts'

/** Why none of the routes for `pair` can be taken. */
export function routeFailureText(error: UserError, pair: string, hint: string = errorT('routeHint')): string {
  if (error.code === 'sim.reverted') return errorT('routeNone', { pair, hint })
  return errorT('routeReason', { pair, reason: error.message.replace(/[.。]$/, ''), hint })
}
