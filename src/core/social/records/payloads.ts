// A record is a post whose text is a small JSON object. Texts are cleaned when written and again when read.

import { sanitizeText } from '#core/social/cleanText.ts'
import { attempt } from '#lib/attempt.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { isRecord } from '#lib/isRecord.ts'
import { UserError } from '#lib/UserError.ts'

import { ADDRESS_FORM, lowerForm, requireLowerForm } from './lowerForm.ts'
import { type PnlStatement, checkPnlStatement } from './pnlStatement.ts'

export const PROFILE_NAME_MAX = 30
export const PROFILE_BIO_MAX = 160
export const BRETHEL_NAME_MIN = 2
export const BRETHEL_NAME_MAX = 32
export const BRETHEL_ABOUT_MAX = 280
export const CALL_NOTE_MAX = 280
const PAYLOAD_MAX = 4000

type PayloadType = 'profile' | 'brethel' | 'join' | 'invite' | 'pnl' | 'call'
type Fields = Readonly<Record<string, unknown>>
export type SocialPayload = Fields & { readonly w: 1; readonly t: PayloadType }

export type Profile = { name: string; bio: string }
export type BrethelCharter = { name: string; about: string; open: boolean }
type CallPost = { token: Hex; note: string }

export function writeSocialPayload(fields: Fields & { readonly t: PayloadType }): string {
  return JSON.stringify({ w: 1, ...fields })
}

export function readSocialPayload(text: unknown, type: PayloadType): SocialPayload | null {
  if (typeof text !== 'string' || text.length > PAYLOAD_MAX || !text.startsWith('{')) return null
  const value = attempt((): unknown => JSON.parse(text))
  return isRecord(value) && value['w'] === 1 && value['t'] === type ? (value as SocialPayload) : null
}

function profileOf({ name, bio }: Fields): Profile | null {
  const profile = { name: sanitizeText(name, PROFILE_NAME_MAX), bio: sanitizeText(bio, PROFILE_BIO_MAX) }
  return profile.name ? profile : null
}

export function encodeProfilePost(input: Profile): string {
  const profile = profileOf(input)
  if (!profile) throw new UserError('A profile needs a name.')
  return writeSocialPayload({ t: 'profile', ...profile })
}

export function decodeProfilePost(text: unknown): Profile | null {
  const payload = readSocialPayload(text, 'profile')
  return payload && profileOf(payload)
}

function charterOf({ name, about, open }: Fields): BrethelCharter | null {
  const cleaned = sanitizeText(name, BRETHEL_NAME_MAX)
  if ([...cleaned].length < BRETHEL_NAME_MIN) return null
  return { name: cleaned, about: sanitizeText(about, BRETHEL_ABOUT_MAX), open: open === true }
}

export function encodeBrethelCharter(input: BrethelCharter): string {
  const charter = charterOf(input)
  if (!charter) throw new UserError('A Brethel needs a name of at least two characters.')
  return writeSocialPayload({ t: 'brethel', ...charter })
}

export function decodeBrethelCharter(text: unknown): BrethelCharter | null {
  const payload = readSocialPayload(text, 'brethel')
  return payload && charterOf(payload)
}

export const encodeJoinPost = (): string => writeSocialPayload({ t: 'join' })
export const encodeInvitePost = (): string => writeSocialPayload({ t: 'invite' })

export function encodeStatementPost(statement: PnlStatement): string {
  return writeSocialPayload({ t: 'pnl', ...checkPnlStatement(statement) })
}

export function decodeStatementPost(text: unknown): PnlStatement | null {
  const payload: Fields | null = readSocialPayload(text, 'pnl')
  return payload && (attempt(() => checkPnlStatement(payload)) ?? null)
}

export function encodeCallPost({ token, note }: { token: string; note: string }): string {
  return writeSocialPayload({
    t: 'call',
    token: requireLowerForm(token, ADDRESS_FORM, 'a token address'),
    note: sanitizeText(note, CALL_NOTE_MAX),
  })
}

export function decodeCallPost(text: unknown): CallPost | null {
  const payload = readSocialPayload(text, 'call')
  const token = lowerForm(payload?.['token'], ADDRESS_FORM)
  return token ? { token, note: sanitizeText(payload?.['note'], CALL_NOTE_MAX) } : null
}
