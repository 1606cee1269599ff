import type { PartyNote } from '#app/ui/flow/PartyNotes.tsx'

import type { Payee } from './recipientRules.ts'
import { usePayee } from './usePayee.ts'

export interface PageRecipient {
  /** Why nothing can be paid there. */
  readonly error: string | undefined
  readonly notes: readonly PartyNote[]
  readonly isFine: boolean
}

export function usePageRecipient(payee: Payee): PageRecipient {
  const { party, refusalOf } = usePayee()
  const error = refusalOf(payee)
  const isTyped = payee.to !== '' && !error
  const notes = isTyped ? party(payee).notes.filter(({ tone, missing }) => tone === 'bad' || missing) : []
  return { error, notes, isFine: isTyped && !notes.some(({ missing }) => missing) }
}
