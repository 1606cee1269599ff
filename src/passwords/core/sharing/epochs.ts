import { equalBytes } from '#lib/bytes/equalBytes.ts'
import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'
import { isRecord } from '#lib/isRecord.ts'
import { MAX_EPOCH, deriveKey, isHex32, isWhole } from '#passwords/core/formats.ts'
import { u32 } from '#passwords/core/keys/buckets.ts'

import { type Member, isMember } from './members.ts'

/** One key of a folder, and who holds it. */
export interface FolderEpoch {
  readonly epoch: number
  readonly key: Uint8Array
  readonly shared: boolean
  /** In the owner's record without the owner; in a member's record the owner is first. */
  readonly members: readonly Member[]
  /** The block at which it stopped taking writes. */
  readonly closedAt: number | null
  /** The block in which the owner announced it. */
  readonly openedAt: number | null
}

export const epochJson = (epoch: FolderEpoch) => ({ ...epoch, key: bytesToHex(epoch.key) })

/** `undefined` unless every item is an epoch. */
export function parseEpochs(value: unknown): FolderEpoch[] | undefined {
  if (!Array.isArray(value)) return undefined
  const epochs = value.map(parseEpoch)
  return epochs.every((epoch) => epoch !== undefined) ? epochs : undefined
}

function parseEpoch(value: unknown): FolderEpoch | undefined {
  if (!isRecord(value)) return undefined
  const { epoch, key, shared, members, closedAt, openedAt } = value
  if (!isWhole(epoch, 0, MAX_EPOCH) || !isHex32(key) || !Array.isArray(members)) return undefined
  return {
    epoch,
    key: hexToBytes(key),
    shared: shared === true,
    members: members.filter(isMember),
    closedAt: isWhole(closedAt) ? closedAt : null,
    openedAt: isWhole(openedAt) ? openedAt : null,
  }
}

export const isSameEpoch = (a: FolderEpoch, b: FolderEpoch): boolean =>
  a.epoch === b.epoch && equalBytes(a.key, b.key)

/** Two of the owner's devices announced the same number: whether `key` keeps it. Every vault decides alike. */
export function winsCollision(
  folder: string,
  key: Uint8Array,
  rival: Pick<FolderEpoch, 'epoch' | 'key'>,
): boolean {
  const lot = (one: Uint8Array) =>
    bytesToHex(deriveKey(one, 'epoch-tie', [hexToBytes(folder), u32(rival.epoch)]))
  return lot(key) < lot(rival.key)
}

/** Epochs by ascending number, and those that lost their number to another key. */
export function mergeEpochs(
  folder: string,
  existing: readonly FolderEpoch[],
  incoming: readonly FolderEpoch[],
): { epochs: FolderEpoch[]; lost: FolderEpoch[] } {
  const byNumber = new Map<number, FolderEpoch>()
  const lost: FolderEpoch[] = []
  for (const one of [...existing, ...incoming]) {
    const known = byNumber.get(one.epoch)
    if (!known) byNumber.set(one.epoch, one)
    else if (isSameEpoch(known, one)) {
      const closedAt = earlier(known.closedAt, one.closedAt)
      // Only the record that announces an epoch names its members.
      const { members } = known.members.length > 0 ? known : one
      byNumber.set(one.epoch, {
        ...known,
        members,
        closedAt,
        openedAt: earlier(known.openedAt, one.openedAt),
      })
    } else if (winsCollision(folder, one.key, known)) {
      byNumber.set(one.epoch, one)
      lost.push(known)
    } else lost.push(one)
  }
  return { epochs: [...byNumber.values()].toSorted((a, b) => a.epoch - b.epoch), lost }
}

export const earlier = (a: number | null, b: number | null): number | null =>
  a === null || b === null ? (a ?? b) : Math.min(a, b)
