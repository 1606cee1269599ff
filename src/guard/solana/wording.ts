// What the guard's core found, in the person's language.

import { UserError } from '#lib/UserError.ts'

import type { StaticClassification, Unread } from './core/classify/classification.ts'
import { GuardRefusal } from './core/GuardRefusal.ts'
import type { Hazard } from './core/review/hazard.ts'
import { shortSolanaAddress } from './core/shortSolanaAddress.ts'
import type { SimulationFailure } from './core/simulationFailure.ts'
import { t } from './texts.ts'

export function hazardText({ is, subject = '', to }: Hazard): string {
  const unnamed = is === 'close' || is.startsWith('approve') ? 'anotherAccount' : 'unreadAccount'
  return t(`hz.${is}`, {
    subject: shortSolanaAddress(subject),
    to: to ? shortSolanaAddress(to) : t(unnamed),
  })
}

export const failureText = ({ is, words = '' }: SimulationFailure): string => t(`sim.${is}`, { words })

export const unreadText = ({ is, what }: Unread): string =>
  is === 'trade' ? what : t(`what.${is}`, { what })

export function reasonText({ reason, details: { pct = 0, what } }: GuardRefusal): string {
  return t(`why.${reason}`, { pct, what: what ? unreadText(what) : '' })
}

export const refusalText = (refusal: GuardRefusal): string => t('refusing', { why: reasonText(refusal) })

/** A refusal as an error for the person, with the key of its reason as code. Any other error stays as it is. */
export function wordedError(error: unknown): unknown {
  if (!(error instanceof GuardRefusal)) return error
  return new UserError(refusalText(error), { code: `why.${error.reason}`, cause: error })
}

export const unsimulatedNote = ({ isSimple }: StaticClassification): string =>
  t(isSimple ? 'note.notSimSimple' : 'note.notSimKnown')
