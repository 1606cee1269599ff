import { isAddress } from 'viem'

import type { Hex } from '#lib/encoding/hex.ts'

export const MAIL_HANDLE = /^[a-z0-9_]{3,24}$/

export type MailTarget =
  | { kind: 'invalid'; reason: 'badHandle' | 'badAddress' | 'badCard' | 'badId' }
  | { kind: 'address'; address: Hex }
  | { kind: 'handle'; handle: string }
  | { kind: 'id'; id: number }
  /** Typed without "@": somebody whom the wallet knows, and no public name. */
  | { kind: 'person'; name: string }

/** Takes a handle with or without its "@", in any case. */
export function checkMailHandle(
  text: string,
): { ok: true; handle: string } | { ok: false; reason: 'badHandle' } {
  const handle = text.trim().replace(/^@/, '').toLowerCase()
  return MAIL_HANDLE.test(handle) ? { ok: true, handle } : { ok: false, reason: 'badHandle' }
}

/** Whom a typed text means, unless it is a contact card. Digits are an id only after "#": a handle may be digits too. */
export function parseMailTarget(typed: string): MailTarget {
  // Keyboards for Chinese and Japanese write a wide "@".
  const text = typed.normalize('NFKC').trim()
  if (/^zelvar:/i.test(text)) return { kind: 'invalid', reason: 'badCard' }
  if (text.startsWith('#'))
    return /^#[1-9]\d{0,14}$/.test(text)
      ? { kind: 'id', id: Number(text.slice(1)) }
      : { kind: 'invalid', reason: 'badId' }
  if (text === '' || text.startsWith('@')) {
    const checked = checkMailHandle(text)
    return checked.ok
      ? { kind: 'handle', handle: checked.handle }
      : { kind: 'invalid', reason: checked.reason }
  }
  if (!/^0x/i.test(text)) return { kind: 'person', name: text }
  return isAddress(text) ? { kind: 'address', address: text } : { kind: 'invalid', reason: 'badAddress' }
}
