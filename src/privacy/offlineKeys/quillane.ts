// A Quillane stands in for the wallet's own keys of a private balance. It is shown once and never stored.

import { randomBytes } from '@noble/hashes/utils.js'

import { encodeCheckedCode } from '#core/privacy/checkedCode.ts'
import {
  CONFIDENTIAL_LABELS,
  type ConfidentialKeys,
  deriveConfidentialKeys,
} from '#core/privacy/confidential/confidentialKeys.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { UserError } from '#lib/UserError.ts'

import { checkedPayload } from './checkedPayload.ts'
import { keyFaultT as t } from './faultTexts.ts'
import { normalizeKeyText } from './normalizeKeyText.ts'

const PREFIX = 'quillane1-'
const SECRET_BYTES = 32

/**
 * Another length is refused at once, since the parser expects exactly 64 digits of secret and
 * would not take the text back.
 */
export function encodeOfflineKeyText(secret: Uint8Array): string {
  if (secret.length !== SECRET_BYTES) throw new UserError(t('notThirtyTwo'))
  return encodeCheckedCode(PREFIX, secret)
}

/** The secret bytes of a Quillane. The caller wipes them. */
export function parseOfflineKeyText(text: string): Uint8Array {
  const typed = normalizeKeyText(text)
  // Both Tavrisk versions are recognised before the general refusal, so that the person learns
  // which key they are holding.
  if (/^tavrisk[13]-/.test(typed)) throw new UserError(t('isTavrisk'))
  if (!typed.startsWith(PREFIX)) throw new UserError(t('neither'))
  return checkedPayload(typed, PREFIX, SECRET_BYTES)
}

/**
 * Text and keys are made from the same bytes, so quillaneFromText gives these keys back later. The
 * secret is wiped once both exist; the text still contains it.
 */
export function newQuillane(): { text: string; keys: ConfidentialKeys } {
  const secret = randomBytes(SECRET_BYTES)
  const made = { text: encodeOfflineKeyText(secret), keys: quillaneKeys(secret) }
  wipe(secret)
  return made
}

export function quillaneFromText(text: string): ConfidentialKeys {
  const secret = parseOfflineKeyText(text)
  const keys = quillaneKeys(secret)
  wipe(secret)
  return keys
}

/**
 * The label and the secret together determine the keys, so another label would leave saved texts
 * opening nothing. As a const it stands below its callers, which run after the module has loaded.
 */
const quillaneKeys = (secret: Uint8Array) => deriveConfidentialKeys(secret, CONFIDENTIAL_LABELS.quillane)
