/*
 * Defines what a grant says and checks it at run time. Sealing runs the check before anything is
 * signed, and reading runs it on the decrypted JSON, so both sides accept the same shape.
 */
import { asRecord } from '#lib/asValue.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'
import { MAX_EPOCH, isHex32, isId, isWhole } from '#passwords/core/formats.ts'

import {
  MAX_MEMBERS,
  MAX_NAME_BYTES,
  type Member,
  type Policy,
  type Rights,
  isMember,
  isPolicy,
  isRights,
} from './members.ts'

/** A folder's owner hands one epoch's key to one member. */
export interface Grant {
  readonly v: 1
  readonly folder: string
  readonly epoch: number
  readonly name: string
  readonly key: string
  readonly from: string
  readonly to: string
  readonly rights: Rights
  /** The owner first. */
  readonly members: readonly Member[]
  readonly policy: Policy | null
  /** The blocks at which earlier epochs stopped taking writes. */
  readonly closed: readonly { readonly epoch: number; readonly block: number }[]
  readonly ts: number
}

/**
 * Bounds the list so that a full grant still fits its fixed size.
 */
export const MAX_CLOSED_EPOCHS = 64

/**
 * Narrows the value in place and throws at the first rule that fails. Keys that it doesn't know
 * are ignored.
 */
export function validateGrant(value: unknown): asserts value is Grant {
  const { v, folder, epoch, name, key, from, to, rights, members, policy, closed, ts } = asRecord(value)
  if (v !== 1 || ![folder, from, to].every(isId) || !isHex32(key)) throw new Error('bad grant ids')
  if (!isWhole(epoch, 0, MAX_EPOCH)) throw new Error('bad epoch')
  // Counted in UTF-8 bytes, not characters.
  if (typeof name !== 'string' || utf8ToBytes(name).length > MAX_NAME_BYTES)
    throw new Error('bad folder name')
  if (!isRights(rights)) throw new Error('bad rights')
  if (!Array.isArray(members) || members.length > MAX_MEMBERS) throw new Error('bad members')
  if (!members.every(isMember)) throw new Error('bad member')
  if (!isWhole(ts)) throw new Error('bad ts')
  // Relies on `epoch` having been checked above. For epoch 0 the range is empty, so `closed` must
  // be empty, too.
  const isEarlier = (one: unknown) =>
    isWhole(asRecord(one)['epoch'], 0, epoch - 1) && isWhole(asRecord(one)['block'])
  if (!Array.isArray(closed) || closed.length > MAX_CLOSED_EPOCHS || !closed.every(isEarlier))
    throw new Error('bad closed epochs')
  if (policy !== null && !isPolicy(policy)) throw new Error('bad policy')
}
