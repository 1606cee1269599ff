// Which entry records count. Everything here was written by somebody who holds, or once held, a key of the folder.

import { equalBytes } from '#lib/bytes/equalBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { groupBy } from '#lib/groupBy.ts'
import { entrySealKey, folderBucket } from '#passwords/core/keys/buckets.ts'
import { MAX_REV, type VaultRecord, verifyRecord } from '#passwords/core/records/VaultRecord.ts'
import type { FolderEpoch } from '#passwords/core/sharing/epochs.ts'
import { type FolderState, afterCutoff, stillIncluded } from '#passwords/core/sharing/folder.ts'

import type { ReadRound } from './ChainReader.ts'
import { isUnderLostKey } from './pruneClosed.ts'
import type { ReadEntry, VaultState } from './VaultState.ts'

/** The highest revision that a record in this block may have, so that no writer can use up a folder's clock. */
export const revAllowance = (block: number): number => (block + 1) * 1024

/** Without those of closed epochs that were read to their end. */
export function folderBuckets(state: VaultState, folder: FolderState) {
  return [...folder.epochs, ...folder.superseded].flatMap((epoch) =>
    state
      .months()
      .map((month) => ({ epoch, bucket: folderBucket(folder.sharedId, epoch, month) }))
      .filter(({ bucket }) => epoch.closedAt === null || state.reader.readThrough(bucket) < epoch.closedAt),
  )
}

/** Answers with the number of versions that became current. */
export async function syncFolderEntries(
  state: VaultState,
  round: ReadRound,
  folder: FolderState,
): Promise<number> {
  let current = 0
  for (const { epoch, bucket } of folderBuckets(state, folder)) {
    // Two people may have given this vault the same key, and each bucket is read once. Each folder wipes its own bytes.
    const take = (record: VaultRecord, block: number) => {
      for (const { id } of [...state.folders.values()].filter((one) => one.sharedId === record.folder)) {
        const own = { ...record, body: record.body.slice() }
        if (acceptEntry(state, { record: own, block, key: epoch.key, folder: id })) current++
      }
      wipe(record.body)
    }
    await state.reader.records(round, bucket, () => entrySealKey(folder.sharedId, epoch), take)
    if (epoch.closedAt !== null && state.reader.readThrough(bucket) >= epoch.closedAt)
      state.reader.dropParts(bucket)
  }
  return current
}

/** Looks up the cards that records wait for, once for each, and offers those records again. */
export async function retryUnverified(state: VaultState): Promise<number> {
  let current = 0
  const waiting = [...state.unverified].map((read) => ({ read, pin: admit(state, read)?.pin }))
  for (const group of groupBy(waiting, ({ read, pin }) => read.record.writer + pin).values()) {
    const [{ read: first, pin }] = group
    if (pin) await state.cardFor(first.record.writer, pin)
    for (const { read } of group) if (state.unverified.delete(read) && acceptEntry(state, read)) current++
  }
  return current
}

/** Whether the record became its item's current version. */
function acceptEntry(state: VaultState, read: ReadEntry): boolean {
  const { record, block, folder } = read
  const { id, writer, rev } = record
  const admitted = admit(state, read)
  if (!admitted) {
    if (isOwnLate(state, read)) state.lateWrites.add({ ...record, folder })
    return false
  }
  if (admitted.shared) {
    const card = state.cachedCard(writer, admitted.pin)
    if (!card) state.unverified.add(read)
    if (!card || !verifyRecord(record, card.sigPublic, admitted.owner)) return false
  }
  if (rev >= MAX_REV || rev > revAllowance(block)) {
    state.ignored.set(folder + id + writer, { folder, id, writer, rev, block })
    return false
  }
  return state.merger.apply({ ...record, folder }, block, { sup: admitted.sup })
}

/** Saved by a device of this vault that may be gone since, and landed after its epoch had closed. */
function isOwnLate(state: VaultState, { record, block, key, folder: id }: ReadEntry): boolean {
  const folder = state.folders.get(id)
  if (!folder || record.op === 'folder' || record.writer !== state.me || record.rev > revAllowance(block))
    return false
  const epoch = [...folder.epochs, ...folder.superseded].find(
    (one) => one.epoch === record.epoch && equalBytes(one.key, key),
  )
  return epoch !== undefined && (!epoch.shared || verifyRecord(record, state.card.sigPublic, folder.owner))
}

/** The rules that need no card. `pin` is the fingerprint of the card that must have signed, unless it is our own. */
function admit(state: VaultState, { record, block, key, folder: id }: ReadEntry) {
  const folder = state.folders.get(id)
  if (!folder || record.op === 'folder') return undefined
  const { writer } = record
  const isIt = (one: FolderEpoch) => one.epoch === record.epoch && equalBytes(one.key, key)
  const epoch = folder.epochs.find(isIt) ?? folder.superseded.find(isIt)
  if (!epoch || afterCutoff(folder, epoch, writer, block)) return undefined
  const sup = !folder.epochs.includes(epoch)
  if ((sup && !stillIncluded(folder, writer)) || isUnderLostKey(state, folder, writer, sup)) return undefined
  const facts = { sup, shared: epoch.shared, owner: folder.owner }
  if (writer === folder.owner) return { ...facts, pin: folder.ownerCard ?? undefined }
  const member = epoch.members.find(({ vault }) => vault === writer)
  return epoch.shared && member?.rights === 'write' ? { ...facts, pin: member.card } : undefined
}
