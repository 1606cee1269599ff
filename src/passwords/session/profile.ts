/*
 * Defines the profile that a device stores about its vault, and reads it back from text that may
 * be damaged or missing. `newProfile` fills in defaults for a fresh profile and a stored one
 * alike. Reading goes field by field: a bad optional value falls back to its default and a bad
 * list item is dropped, while a wrong version, vault or unlock method voids the whole.
 */
import { asList, asNumber, asRecord } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { type Hex, bytesToHex, isHex } from '#lib/encoding/hex.ts'
import { isWhole } from '#passwords/core/formats.ts'
import type { Said } from '#passwords/core/KovraFault.ts'
import type { SlotPost } from '#passwords/core/slots/createInitialSlots.ts'

import type { RecoveryMode, UnlockMethod } from './KovraState.ts'
import { readSaid } from './said.ts'

export const PROFILE_NAME = 'kovra.profile.v1'

export interface PendingSlot {
  readonly kind: SlotPost['kind']
  readonly bucket: Hex
  /**
   * Hex without the `0x`, unlike `bucket`, which has it.
   */
  readonly payload: string
}

export interface ProfilePasskey {
  /** The credential id. */
  readonly id: string
  readonly slot: string
  readonly added: number
}

/** Which vault this device opens, and how. Bytes are hex; nothing in it is secret. */
export interface KovraProfile {
  readonly v: 1
  readonly vault: number
  readonly created: number
  unlock: UnlockMethod
  readonly recovery: RecoveryMode
  passkeys: readonly ProfilePasskey[]
  deviceSlot: string | null
  /** Slots that still have to reach the chain. */
  pending: readonly PendingSlot[]
  pendingError: Said | null
  /** `null` leaves it to the platform. */
  autoLockMs: number | null
}

export function newProfile(
  fields: Pick<KovraProfile, 'vault' | 'created' | 'unlock' | 'recovery'> & Partial<KovraProfile>,
): KovraProfile {
  const { vault, created, unlock, recovery, ...rest } = fields
  // Spread before `rest`, so that a field the caller gives wins over its default.
  const empty = { passkeys: [], deviceSlot: null, pending: [], pendingError: null, autoLockMs: null }
  return { v: 1, vault, created, unlock, recovery, ...empty, ...rest }
}

export function pendingSlot({ kind, bucket, payload }: SlotPost): PendingSlot {
  return { kind, bucket, payload: bytesToHex(payload) }
}

/**
 * Live means that no recovery slot is waiting. Without a profile nothing waits, so the answer is
 * true.
 */
export function isRecoveryLive(profile: KovraProfile | undefined): boolean {
  return !profile?.pending.some(({ kind }) => kind === 'recovery')
}

/** A profile without a way in is none. */
export function readProfile(text: string | null | undefined): KovraProfile | undefined {
  // Missing text becomes an empty string, which is no JSON and so ends like a damaged profile.
  const stored = asRecord(attempt((): unknown => JSON.parse(text ?? '')))
  const { v, vault, created, unlock, recovery, deviceSlot, pendingError, autoLockMs } = stored
  if (v !== 1 || !isWhole(vault) || (unlock !== 'passkey' && unlock !== 'device')) return undefined
  const profile = newProfile({
    vault,
    created: asNumber(created) ?? 0,
    unlock,
    recovery: recovery === 'phrase' || recovery === 'wallet' ? recovery : 'unknown',
    passkeys: asList(stored['passkeys']).flatMap(readPasskey),
    deviceSlot: isHexText(deviceSlot) ? deviceSlot : null,
    pending: asList(stored['pending']).flatMap(readPending),
    pendingError: readSaid(pendingError),
    autoLockMs: typeof autoLockMs === 'number' && autoLockMs >= 0 ? autoLockMs : null,
  })
  // The way in has to match the method: with `device` a device slot must be there, and a passkey
  // in the list doesn't make up for it.
  return (unlock === 'device' ? profile.deviceSlot : profile.passkeys[0]) ? profile : undefined
}

/**
 * Gives a list of one or none, so that `flatMap` drops what can't be read.
 */
function readPasskey(value: unknown): ProfilePasskey[] {
  const { id, slot, added } = asRecord(value)
  return isHexText(id) && isHexText(slot) ? [{ id, slot, added: asNumber(added) ?? 0 }] : []
}

function readPending(value: unknown): PendingSlot[] {
  const { kind, bucket, payload } = asRecord(value)
  const isKind = kind === 'recovery' || kind === 'passkey'
  // Upper case is refused, not converted: buckets are compared as text.
  return isKind && isHex(bucket, 32) && bucket === bucket.toLowerCase() && isHexText(payload)
    ? [{ kind, bucket, payload }]
    : []
}

/**
 * Stored without a prefix, which is added only for the check.
 */
const isHexText = (value: unknown): value is string =>
  typeof value === 'string' && value !== '' && isHex(`0x${value}`)
