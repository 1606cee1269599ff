import { onLock, onWipe } from '#app/session/sessionHooks.ts'
import { socialKeys } from '#config/storageKeys/social.ts'
import { asRecord } from '#lib/asValue.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { ZERO_REF } from '#social/inscription/inscriptionContract.ts'
import { isBegun } from '#social/inscription/unfinishedPosts.ts'
import { sealedDraft } from '#social/store/sealedDraft.ts'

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
/** Their texts, which outlive a lock and a reload. */
const sealed = sealedDraft(socialKeys.drafts)
let texts: Promise<Record<string, unknown>> | undefined
const openTexts = () => (texts ??= sealed.read().then((read) => ({ ...asRecord(read) })))
onLock(() => {
  drafts.clear()
  texts = undefined
})
onWipe(() => void sealed.store(undefined))

/** Names a composer by what its posts hang off. */
export const placeOf = (accountId: string, ref: Hex | undefined): string => `${accountId} ${ref ?? ''}`

export const draftOf = (place: string): WrittenDraft => drafts.get(place) ?? EMPTY

/** What was written there before a lock or a reload. A post whose upload has begun is offered whole instead. */
export async function textBefore(accountId: string, ref: Hex | undefined): Promise<string> {
  const place = placeOf(accountId, ref)
  const text = (await openTexts())[place]
  if (typeof text !== 'string' || drafts.has(place)) return ''
  if (!(await isBegun(accountId, ref ?? ZERO_REF, text.trim()))) return text
  forgetText(place)
  return ''
}

async function keepText(place: string, text: string): Promise<void> {
  const all = await openTexts()
  if (text) all[place] = text
  else delete all[place]
  await sealed.store(Object.keys(all).length > 0 ? { ...all } : undefined)
}

export function keepDraft(place: string, draft: WrittenDraft): void {
  if (draft.text !== draftOf(place).text) void keepText(place, draft.text)
  if (draft.text || draft.attached.length > 0) drafts.set(place, draft)
  else drafts.delete(place)
}

export function forgetDraft(place: string): void {
  keepDraft(place, EMPTY)
  forgetText(place)
}

/** For a post with files, whose text alone would be another post. */
export const forgetText = (place: string): void => void keepText(place, '')

/** After that, when nothing was sent. A lock leaves no draft here, and what is kept already stays. */
export function keepTextAgain(place: string): void {
  const { text } = draftOf(place)
  if (text) void keepText(place, text)
}
