import { errorT } from '#app/i18n/errorDictionary.ts'
import { humanizeError } from '#app/i18n/humanizeError.ts'
import { mentionsMayLand } from '#app/i18n/mayLand.ts'

import type { Ending } from './flow.ts'

type Failure = Exclude<Ending<never>, { is: 'done' }>

/**
 * What a failure means for the money. Errors may say it in a field `fate` ("unsent", "refused" or "unsure") with
 * their `hash`. One that doesn't is taken at the worst: once there was a hash to broadcast, it may have landed.
 */
export function endingOf(error: unknown, sentHash: string | undefined, sinceMs: number): Failure {
  const { fate, hash = sentHash } = markOf(error)
  const why = humanizeError(error)
  if (fate === 'unsent') return { is: 'unsent', why }
  if (fate === 'refused' && hash) {
    // The general sentence only repeats what the screen says anyway.
    return { is: 'refused', hash, ...(why !== errorT('failedOnChain') && { why }) }
  }
  if (fate === 'unsure' || hash || mentionsMayLand(why))
    return { is: 'unsure', sinceMs, ...(hash && { hash }) }
  return { is: 'unsent', why }
}

function markOf(error: unknown): { fate?: unknown; hash?: string } {
  if (typeof error !== 'object' || error === null) return {}
  const { fate, hash } = error as { fate?: unknown; hash?: unknown }
  return { fate, ...(typeof hash === 'string' && { hash }) }
}
