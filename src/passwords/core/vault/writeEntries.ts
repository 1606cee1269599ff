import { wipe } from '#lib/bytes/wipe.ts'
import { hexToBytes } from '#lib/encoding/hex.ts'
import type { BucketClient } from '#passwords/core/BucketClient.ts'
import { digestOf, labelled } from '#passwords/core/formats.ts'
import { entrySealKey, folderBucket, writingMonth } from '#passwords/core/keys/buckets.ts'
import { isLater, mergedEntry, withLostChange } from '#passwords/core/records/entryContent.ts'
import { versionsOf } from '#passwords/core/records/EntryMerger.ts'
import { MAX_REV, type VaultRecord, signRecord } from '#passwords/core/records/VaultRecord.ts'
import { isSameEpoch } from '#passwords/core/sharing/epochs.ts'
import {
  type FolderState,
  currentEpoch,
  isKeyHeldByRemoved,
  isPrivate,
} from '#passwords/core/sharing/folder.ts'

import { keepFromOthers, newToOthers } from './keepFromOthers.ts'
import { postRecord } from './postRecord.ts'
import { pruneClosed } from './pruneClosed.ts'
import { revAllowance } from './readEntries.ts'
import { type VaultState, unsettled } from './VaultState.ts'

/** They share posts, so no more than a few are under way. */
export const WRITES_AT_ONCE = 24

/** Waits for all of them, and fails with the first failure. */
export async function allWritten(writes: readonly Promise<unknown>[]): Promise<void> {
  const ends = await Promise.allSettled(writes)
  for (const end of ends) if (end.status === 'rejected') throw end.reason
}

export type EntryChange = Pick<VaultRecord, 'op' | 'folder' | 'id' | 'body' | 'ts'> & {
  readonly rev?: number
}

/** Writes under the current epoch, and never under a key that somebody removed holds. Applied only once it is posted. */
export async function writeEntryRecord(
  state: VaultState,
  change: EntryChange,
  client: BucketClient,
): Promise<void> {
  await keepFromOthers(state, newToOthers(state, change))
  const { op, folder: folderId, id, body, ts, rev = nextEntryRev(state, folderId) } = change
  const target = state.folder(folderId)
  if (isKeyHeldByRemoved(target)) throw unsettled()
  const [epoch, { sharedId }] = [currentEpoch(target), target]
  const plain: VaultRecord = { op, folder: sharedId, epoch: epoch.epoch, id, rev, ts, writer: state.me, body }
  const owner = isContested(state, target) ? target.owner : undefined
  const record = epoch.shared ? signRecord(plain, state.keys.sigSecret, state.rng, owner) : plain
  const bucket = folderBucket(sharedId, epoch, writingMonth(state.now()))

  const apply = (block: number) => {
    const folder = state.folders.get(folderId)
    if (!folder) return wipe(body)
    const sup = !folder.epochs.some((one) => isSameEpoch(one, epoch))
    state.merger.apply({ ...record, folder: folderId }, block, { sup })
    if (!isSameEpoch(currentEpoch(folder), epoch)) pruneClosed(state, folder)
  }
  const sealKey = entrySealKey(sharedId, epoch)
  const writing = postRecord(state, record, { bucket, sealKey }, client).then(apply)
  state.writing.add(writing)
  await writing.finally(() => state.writing.delete(writing))
}

/** Whether somebody else calls it theirs. Whoever signs for their folder must not change the real one. */
function isContested({ folders, pending }: VaultState, { sharedId, owner }: FolderState): boolean {
  const offers = [...pending].map(({ grant }) => ({ sharedId: grant.folder, owner: grant.from }))
  return [...folders.values(), ...offers].some((one) => one.sharedId === sharedId && one.owner !== owner)
}

function nextEntryRev(state: VaultState, folder: string, above = 0): number {
  const rev = Math.min(
    Math.max(state.merger.maxRev(folder), above) + 1,
    revAllowance(state.reader.headBlock + 1),
  )
  if (rev >= MAX_REV) throw new Error("this folder's clock is exhausted")
  return rev
}

/** Writes again, under the current key, what this vault had saved under one that was already closed: all, or one item. */
export async function repeatLateWrites(
  state: VaultState,
  client: BucketClient,
  only?: Pick<VaultRecord, 'folder' | 'id'>,
): Promise<void> {
  const due = [...state.lateWrites].filter(
    ({ folder, id }) => !only || (folder === only.folder && id === only.id),
  )
  const latestFirst = due.toSorted((a, b) => b.rev - a.rev || b.ts - a.ts)
  const deleted = new Set<string>()
  for (const record of latestFirst) {
    const { op, folder, ts } = record
    if (op === 'del') deleted.add(folder + record.id)
    // Done meanwhile, by another save or sync.
    if (!state.lateWrites.has(record)) continue
    const target = await writableInstead(state, record)
    // It waits until there is one.
    if (!target && state.folders.get(folder)?.deleted === false) continue
    const id = target ? idIn(state, target, record) : record.id
    const isDue = op === 'del' || !(deleted.has(folder + record.id) || wasRepeated(state, record))
    const body = target && isDue ? lostBody(state, record, { folder: target, id }) : undefined
    // Above the lost one, whose revision this device may have seen nowhere else.
    if (target && body) {
      const rev = nextEntryRev(state, target, record.rev)
      await writeEntryRecord(state, { op, folder: target, id, ts, body, rev }, client)
    }
    state.lateWrites.delete(record)
    wipe(record.body)
  }
}

/** Whoever may only read a folder by now keeps what they had saved in it in one of their own, and so does the wallet's phrase. */
async function writableInstead(state: VaultState, record: VaultRecord): Promise<string | undefined> {
  const folder = state.folders.get(record.folder)
  if (!folder || folder.deleted) return undefined
  const mayStay = () =>
    keepFromOthers(state, newToOthers(state, record)).then(
      () => true,
      () => false,
    )
  if (folder.rights === 'write' && (await mayStay())) return record.folder
  return state.folderList().find((one) => isPrivate(one, state.me))?.id
}

/** By this device or another one. It stays where it was brought then, and what has become of it since counts. */
function wasRepeated(state: VaultState, record: VaultRecord): boolean {
  const copies = [record.id, idAtHome(record)].flatMap((id) => state.merger.copies(id))
  return copies.flatMap(versionsOf).some((current) => {
    const isMineSince = current.op === 'put' && current.writer === state.me && current.ts >= record.ts
    return isMineSince && !withLostChange(record, { ...record, current, history: [] }, true)
  })
}

/** Of an item that comes from `folder`, where its own id is taken. All devices find the same. */
export const idAtHome = ({ folder, id }: Pick<VaultRecord, 'folder' | 'id'>): string =>
  digestOf(labelled('came-home', hexToBytes(folder), hexToBytes(id))).slice(0, 32)

/** The item's own id, unless another folder has had it: whoever had that item can put anything under it. */
function idIn(state: VaultState, target: string, record: VaultRecord): string {
  const { folder, id, ts } = record
  const there = target === folder ? undefined : state.merger.get(target, id)
  const isOlder = there?.current.op === 'put' && versionsOf(there).some((one) => one.ts < ts)
  return isOlder ? idAtHome(record) : id
}

/** Nothing where it was changed again since. */
function lostBody(
  state: VaultState,
  record: VaultRecord,
  target: Pick<VaultRecord, 'folder' | 'id'>,
): Uint8Array | undefined {
  const item = state.merger.get(record.folder, record.id)
  // The epoch that is missing here is the one without this member; in another they may only read. Meanwhile the others have gone
  // on by themselves.
  const next = state.folders.get(record.folder)?.epochs.find(({ epoch }) => epoch > record.epoch)
  const isReader = next?.members.some(({ vault, rights }) => vault === state.me && rights === 'read')
  const wasAway = next !== undefined && (next.epoch > record.epoch + 1 || isReader === true)
  if (record.op === 'put') {
    const body = withLostChange(record, item, wasAway)
    return body && target.folder !== record.folder
      ? withLostChange(record, state.merger.get(target.folder, target.id), true)
      : body
  }
  if (wasAway || target.folder !== record.folder) return undefined
  const held = item && mergedEntry(item)
  if (!held) return undefined
  // Whoever has moved it back since has changed no field.
  const isKept =
    item.current.ts > record.ts || Object.values(held.changed).some((change) => isLater(change, record))
  return isKept ? undefined : new Uint8Array()
}
