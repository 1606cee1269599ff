import { onLock } from '#app/session/sessionHooks.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import type { Attachment } from './attachments.ts'

export interface WrittenDraft {
  readonly text: string
  readonly attached: readonly Attachment[]
}

const EMPTY: WrittenDraft = { text: '', attached: [] }

/** What was written and not posted, by its account and place: a look at another tab loses none of it. */
const drafts = new Map<string, WrittenDraft>()
onLock(() => drafts.clear())

const keyOf = (accountId: string, ref: Hex | undefined) => `${accountId} ${ref ?? ''}`

export const draftOf = (accountId: string, ref: Hex | undefined): WrittenDraft =>
  drafts.get(keyOf(accountId, ref)) ?? EMPTY

export function keepDraft(accountId: string, ref: Hex | undefined, draft: WrittenDraft): void {
  if (draft.text || draft.attached.length > 0) drafts.set(keyOf(accountId, ref), draft)
  else drafts.delete(keyOf(accountId, ref))
}

export const forgetDraft = (accountId: string, ref: Hex | undefined): void => keepDraft(accountId, ref, EMPTY)
