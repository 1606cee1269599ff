// What a reload must not forget of a post to several networks: its words, and who has it already.

import { sha256 } from '@noble/hashes/sha2.js'

import { socialKeys } from '#config/storageKeys/social.ts'
import { cleanText } from '#core/social/cleanText.ts'
import { asList, asRecord } from '#lib/asValue.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'
import { isSourceId } from '#social/sources/sourceAdapters.ts'
import type { SourceErrorInfo } from '#social/sources/SourceError.ts'
import type { SourceId } from '#social/sources/SourcePost.ts'
import { readLocal, writeLocal } from '#social/store/hostedFiles.ts'
import { sealedDraft } from '#social/store/sealedDraft.ts'

/** What became of a text on one network. "unsure": it may be there. */
export type Fate =
  | { readonly is: 'posted' | 'unsure' }
  | { readonly is: 'failed'; readonly why: SourceErrorInfo }

export type Fates = Readonly<Partial<Record<SourceId, Fate>>>

/** A text that some networks have and others don't. */
export interface Attempt {
  /** `textId` of the text, which itself isn't kept. */
  readonly id: string
  /** Its first try, in milliseconds. */
  readonly beganAt: number
  readonly fates: Fates
}

/** Whoever writes the same words again tomorrow means another post. */
const REMEMBER_MS = 12 * 3_600_000
const MOST = 8

/** The same for what was typed and for what a network shows of it. */
export const textId = (text: string): string => bytesToHex(sha256(utf8ToBytes(cleanText(text).trim())))

export const isRecent = ({ beganAt }: Attempt): boolean => Math.abs(Date.now() - beganAt) < REMEMBER_MS

/** Without failures: a network that surely lacks the text simply gets it with the next try. */
export function readAttempts(): readonly Attempt[] {
  return asList(readLocal(socialKeys.sourcesSent)).flatMap((value) => {
    const { id, beganAt, fates } = asRecord(value)
    if (typeof id !== 'string' || typeof beganAt !== 'number') return []
    const known = Object.entries(asRecord(fates)).flatMap(([source, fate]) => {
      const { is } = asRecord(fate)
      return isSourceId(source) && (is === 'posted' || is === 'unsure') ? [[source, { is }] as const] : []
    })
    return [{ id, beganAt, fates: Object.fromEntries(known) }]
  })
}

/** Gives those that are worth remembering. */
export function storeAttempts(attempts: readonly Attempt[]): readonly Attempt[] {
  const kept = attempts.filter(isRecent).slice(0, MOST)
  writeLocal(socialKeys.sourcesSent, kept)
  return kept
}

const draft = sealedDraft(socialKeys.sourcesDraft)

/** Keeps the words for as long as the tab lives. */
export const storeDraft = (text: string): Promise<void> => draft.store(text || undefined)

export async function readDraft(): Promise<string> {
  const text = await draft.read()
  return typeof text === 'string' ? text : ''
}
