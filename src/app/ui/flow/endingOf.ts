import { errorT } from '#app/i18n/errorDictionary.ts'
import { humanizeError } from '#app/i18n/humanizeError.ts'
import { mentionsMayLand } from '#app/i18n/mayLand.ts'

import type { Ending } from './flow.ts'

type Failure = Exclude<Ending<never>, { is: 'done' }>

/**
 * What a failure means for the money. Errors may say it in a field `fate` ("unsent", "reverted" or "unsure") with
 * their `hash`. One that doesn't is taken at the worst: once there was a hash to broadcast, it may have landed.
 */
export function endingOf(error: unknown, sentHash: string | undefined, sinceMs: number): Failure {
  const { fate, hash = sentHash } = markOf(error)
  const why = humanizeError(error)
  const found = hash === undefined ? {} : { hash }
  if (fate === 'unsent') return { is: 'unsent', why }
  // The general sentence only repeats what the screen says anyway.
  if (fate === 'reverted')
    return { is: 'reverted', ...found, ...(why !== errorT('failedOnChain') && { why }) }
  const unsure =
    fate === 'unsure' || hash !== undefined || mentionsMayLand(why) || MAY_LAND.test(String(error))
  return unsure ? { is: 'unsure', sinceMs, ...found } : { is: 'unsent', why }
}

const MAY_LAND = /may still land/i

function markOf(error: unknown): { fate?: unknown; hash?: string } {
  if (typeof error !== 'object' || error === null) return {}
  const { fate, hash } = error as { fate?: unknown; hash?: unknown }
  return { fate, ...(typeof hash === 'string' && { hash }) }
}
