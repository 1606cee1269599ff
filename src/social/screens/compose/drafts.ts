import { onLock } from '#app/session/sessionHooks.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import type { Attachment } from './attachments.ts'

export interface WrittenDraft {
  readonly text: string
  readonly attached: readonly Attachment[]
  /** Wanted in the second place too. */
  readonly copies: boolean
}

const EMPTY: WrittenDraft = { text: '', attached: [], copies: false }

/** What was written and not posted, by its account and place: a look at another tab loses none of it. */
const drafts = new Map<string, WrittenDraft>()
onLock(() => drafts.clear())

/** Names a composer by what its posts hang off. */
export const placeOf = (accountId: string, ref: Hex | undefined): string => `${accountId} ${ref ?? ''}`

export const draftOf = (place: string): WrittenDraft => drafts.get(place) ?? EMPTY

export function keepDraft(place: string, draft: WrittenDraft): void {
  if (draft.text || draft.attached.length > 0) drafts.set(place, draft)
  else drafts.delete(place)
}

export const forgetDraft = (place: string): void => keepDraft(place, EMPTY)
