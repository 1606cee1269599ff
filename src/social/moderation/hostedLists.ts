// The two lists that the operator publishes. An entry that can't be read is left out alone.

import { ADDRESS_FORM, BRETHEL_ID_FORM, lowerForm } from '#core/social/records/lowerForm.ts'
import { asList, asRecord } from '#lib/asValue.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { isRecord } from '#lib/isRecord.ts'

/** What nobody is shown. */
export interface SharedBlocklist {
  readonly authors: readonly Hex[]
  /** Posts that are left out. */
  readonly ids: readonly Hex[]
  /** Contents that are left out, whoever posted them. */
  readonly roots: readonly Hex[]
}

export interface ModerationFile extends SharedBlocklist {
  /** Unix seconds. */
  readonly updatedAt: number
  /** Posts up to this block of Monad have been looked at. */
  readonly screenedBlock: number
}

const A_DAY = 86_400

export function parseBlocklist(value: unknown): SharedBlocklist {
  const { authors, ids, roots } = asRecord(value)
  return {
    authors: keep(authors, ADDRESS_FORM),
    ids: keep(ids, BRETHEL_ID_FORM),
    roots: keep(roots, BRETHEL_ID_FORM),
  }
}

export function parseModerationFile(value: unknown): ModerationFile | undefined {
  if (!isRecord(value)) return undefined
  const { v, updatedAt, screenedBlock, authors, ids, roots } = value
  if (v !== 1 || !isCount(updatedAt) || !isCount(screenedBlock)) return undefined
  if (![authors, ids, roots].every(Array.isArray)) return undefined
  return { updatedAt, screenedBlock, ...parseBlocklist(value) }
}

/** An older file never takes the place of a newer one, unless that one's date lies in the future. `now` in seconds. */
export function pickModerationFile(
  kept: ModerationFile | undefined,
  fetched: ModerationFile | undefined,
  now: number,
): ModerationFile | undefined {
  if (!fetched) return kept
  const isKeptNewer = kept && kept.updatedAt > fetched.updatedAt && kept.updatedAt <= now + A_DAY
  return isKeptNewer ? kept : fetched
}

/** Whether a post's pictures wait because nobody has looked at its block yet. */
export function mediaHeld(
  file: ModerationFile | undefined,
  block: bigint | undefined,
  mine: boolean,
  defaultHeld = true,
): boolean {
  if (block === undefined || mine) return false
  return file ? block > BigInt(file.screenedBlock) : defaultHeld
}

function keep(list: unknown, form: RegExp): Hex[] {
  return asList(list).flatMap((entry) => lowerForm(entry, form) ?? [])
}

function isCount(value: unknown): value is number {
  return Number.isSafeInteger(value) && (value as number) >= 0
}
