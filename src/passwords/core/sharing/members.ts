/*
 * Describes who is in a folder and with which rights, and supplies the run-time checks that
 * grants, epochs, intents and folder records apply to parsed JSON.
 */
import { isRecord } from '#lib/isRecord.ts'
import { isHex32, isId, isWhole } from '#passwords/core/formats.ts'

export type Rights = 'read' | 'write'

export interface Member {
  readonly vault: string
  /** The fingerprint of the member's card. */
  readonly card: string
  readonly rights: Rights
}

/** Carried for a member and validated; nothing here acts on it. */
export interface Policy {
  readonly approveEach: boolean
  readonly perDay: number
  readonly expires: number
  readonly origins: readonly string[]
}

/** With the owner. More would not fit a grant beside 64 closed epochs. */
export const MAX_MEMBERS = 32
export const MAX_NAME_BYTES = 256
const MAX_ORIGINS = 16

export const isRights = (value: unknown): value is Rights => value === 'read' || value === 'write'

/**
 * Further keys are tolerated, and they stay on the object, since the guard copies nothing.
 */
export function isMember(value: unknown): value is Member {
  return isRecord(value) && isId(value['vault']) && isHex32(value['card']) && isRights(value['rights'])
}

/**
 * Every field is required. At most 16 origins pass, each of up to 256 characters, which bounds the
 * space that a policy takes.
 */
export function isPolicy(value: unknown): value is Policy {
  if (!isRecord(value)) return false
  const { approveEach, perDay, expires, origins } = value
  return (
    typeof approveEach === 'boolean' &&
    isWhole(perDay) &&
    isWhole(expires) &&
    Array.isArray(origins) &&
    origins.length <= MAX_ORIGINS &&
    origins.every((origin) => typeof origin === 'string' && origin.length <= 256)
  )
}

export const hasMember = (members: readonly Member[], vault: string): boolean =>
  members.some((member) => member.vault === vault)

/**
 * Order doesn't matter, but a change of card or rights does, and so does a member listed twice.
 */
export function areSameMembers(a: readonly Member[], b: readonly Member[]): boolean {
  // Ids and fingerprints have fixed lengths, so the joined text can't be read in two ways.
  const text = (members: readonly Member[]) =>
    members
      .map(({ vault, card, rights }) => vault + card + rights)
      .toSorted()
      .join()
  return text(a) === text(b)
}
