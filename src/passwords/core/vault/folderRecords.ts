// The vault's own bucket: one record for each change to a folder that it owns or follows.

import { wipe } from '#lib/bytes/wipe.ts'
import { type Hex, hexToBytes } from '#lib/encoding/hex.ts'
import type { BucketClient } from '#passwords/core/BucketClient.ts'
import { digestOf, jsonBytes, labelled, parseJson } from '#passwords/core/formats.ts'
import { folderBucket, ownBucket, ownSealKey, writingMonth } from '#passwords/core/keys/buckets.ts'
import { versionsOf } from '#passwords/core/records/EntryMerger.ts'
import type { VaultRecord } from '#passwords/core/records/VaultRecord.ts'
import { type FolderEpoch, earlier, isSameEpoch, mergeEpochs } from '#passwords/core/sharing/epochs.ts'
import {
  type FolderBody,
  type FolderState,
  currentEpoch,
  folderJson,
  isPrivate,
  parseFolder,
} from '#passwords/core/sharing/folder.ts'
import { mergeIntents } from '#passwords/core/sharing/intents.ts'

import type { ReadRound } from './ChainReader.ts'
import { postRecord } from './postRecord.ts'
import { pruneClosed } from './pruneClosed.ts'
import type { VaultState } from './VaultState.ts'

export const ownBuckets = (state: VaultState): Hex[] =>
  state.months().map((month) => ownBucket(state.keys, month))

/** Answers with the number of records that changed a folder. */
export async function refreshOwnFolders(state: VaultState, round: ReadRound): Promise<number> {
  let changed = 0
  const held = new Set(state.folders.keys())
  const take = (record: VaultRecord, block: number) => {
    if (record.op === 'folder' && record.writer === state.me && applyFolder(state, record, block)) changed++
    wipe(record.body)
  }
  for (const bucket of ownBuckets(state))
    await state.reader.records(round, bucket, () => ownSealKey(state.keys), take)
  // Nobody has seen a folder private that was shared before this device knew it.
  for (const id of state.sharedElsewhere) if (!held.has(id)) state.sharedElsewhere.delete(id)
  state.foldersReadAt = state.now()
  return changed
}

/** Readers add up what all records say, so one needn't repeat everything: a record that grew with each change would end up too large. */
const EPOCHS_IN_RECORD = 256

export function folderRecord(state: VaultState, sharedId: string, folder: FolderBody): VaultRecord {
  const current = currentEpoch(folder)
  // The members of an earlier epoch are in the record that announced it.
  const epochs = folder.epochs
    .slice(-EPOCHS_IN_RECORD)
    .map((epoch) => (epoch === current ? epoch : { ...epoch, members: [] }))
  const [rev, body] = [state.nextFolderRev(), jsonBytes(folderJson({ ...folder, epochs }))]
  const ids = { folder: sharedId, id: sharedId }
  return { op: 'folder', ...ids, epoch: 0, rev, ts: state.now(), writer: state.me, body }
}

export function postFolderRecord(
  state: VaultState,
  record: VaultRecord,
  client: BucketClient,
): Promise<number> {
  const bucket = ownBucket(state.keys, writingMonth(record.ts))
  return postRecord(state, record, { bucket, sealKey: ownSealKey(state.keys) }, client)
}

/** Applied only once it is posted. Answers with its block. */
export async function writeFolder(
  state: VaultState,
  id: string,
  folder: FolderBody,
  client = state.client,
): Promise<number> {
  const record = folderRecord(state, state.folders.get(id)?.sharedId ?? id, folder)
  try {
    const block = await postFolderRecord(state, record, client)
    applyFolder(state, record, block)
    return block
  } finally {
    wipe(record.body)
  }
}

/** Name and settings follow the newest record; epochs and intents only add up. Answers whether anything changed. */
export function applyFolder(state: VaultState, record: VaultRecord, block?: number): boolean {
  const body = state.closed ? undefined : parseFolder(parseJson(record.body))
  if (!body) return false
  for (const { rev } of [record, ...body.intents]) state.observeFolderRev(rev)
  const { folder: sharedId } = record
  const known = state.folderOf(sharedId, body.owner)
  const id = known?.id ?? freeId(state, sharedId, body.owner)
  if (block !== undefined) for (const intent of body.intents) state.unposted.delete(id + intent.id)

  const sha = digestOf(record.body)
  const isInForce = !known || record.rev > known.rev || (record.rev === known.rev && sha > known.sha)
  const joined: FolderState = {
    ...(isInForce ? { ...body, id, sharedId, rev: record.rev, sha } : known),
    ...joinEpochs(state, { id, sharedId }, body, block),
    intents: mergeIntents(known?.intents ?? [], body.intents),
  }
  // The newest key's, also where a device that doesn't know it yet has written the newest record.
  const rights = currentEpoch(joined).members.find(({ vault }) => vault === state.me)?.rights
  const folder = { ...joined, rights: rights ?? joined.rights }
  state.folders.set(id, folder)
  if (known && isPrivate(known, state.me) && !isPrivate(folder, state.me)) state.sharedElsewhere.add(id)
  readAgain(state, folder, known)
  state.forgetOvertaken(folder)
  const held = new Set([...folder.epochs, ...folder.superseded].map(({ key }) => key))
  wipe(...body.epochs.map(({ key }) => key).filter((key) => !held.has(key)))
  pruneClosed(state, folder)
  return !known || shown(known) !== shown(folder)
}

/** Where somebody else's folder has the id already. All devices read the records in one order, and find the same. */
function freeId(state: VaultState, id: string, owner: string): string {
  if (!state.folders.has(id)) return id
  const next = digestOf(labelled('folder-of', hexToBytes(id), hexToBytes(owner))).slice(0, 32)
  return freeId(state, next, owner)
}

function readAgain(state: VaultState, folder: FolderState, before: FolderState | undefined): void {
  const { id, sharedId, epochs, superseded } = folder
  const isContested = [...state.folders.values()].some((one) => one.sharedId === sharedId && one.id !== id)
  for (const epoch of [...epochs, ...superseded]) {
    const known = before && [...before.epochs, ...before.superseded].find((one) => isSameEpoch(one, epoch))
    // Where two people offer folders under one id, what a new key opens may have been read for the other folder only.
    const isUnread = isContested && !known
    // Another device of this vault, or another tab, may have saved there since, unaware that the key was closed.
    const hasEnded = known?.closedAt === null && epoch.closedAt !== null
    if (!isUnread && !hasEnded) continue
    for (const bucket of state.months().map((month) => folderBucket(sharedId, epoch, month)))
      if (isUnread) state.reader.cursors.delete(bucket)
      else state.reader.readOn(bucket)
  }
}

function joinEpochs(
  state: VaultState,
  { id, sharedId }: Pick<FolderState, 'id' | 'sharedId'>,
  body: FolderBody,
  block: number | undefined,
) {
  const { epochs: before = [], superseded: setAside = [] } = state.folders.get(id) ?? {}
  const isMine = body.owner === state.me
  const isNew = (epoch: FolderEpoch) => !before.some((one) => isSameEpoch(one, epoch))
  const incoming = body.epochs.map((epoch) =>
    isMine && block !== undefined && isNew(epoch)
      ? { ...epoch, openedAt: earlier(epoch.openedAt, block) }
      : epoch,
  )
  const { epochs, lost } = mergeEpochs(sharedId, before, incoming)
  const superseded = [...setAside]
  for (const loser of lost) {
    if (superseded.some((one) => isSameEpoch(one, loser))) continue
    const rivalAt = epochs.find(({ epoch }) => epoch === loser.epoch)?.openedAt ?? null
    const metAt = loser.openedAt !== null && rivalAt !== null ? Math.max(loser.openedAt, rivalAt) : block
    superseded.push({ ...loser, closedAt: loser.closedAt ?? metAt ?? state.reader.headBlock })
    if (isMine) state.collided.add(id)
    // What this device holds under that number, it got with the key that has now lost.
    if (!isNew(loser))
      for (const version of state.merger.all(id).flatMap(versionsOf))
        version.sup ||= version.epoch === loser.epoch
  }
  return { epochs, superseded }
}

function shown({ name, rights, deleted, epochs, superseded, intents }: FolderState): string {
  const closings = epochs.map(({ closedAt }) => closedAt)
  return JSON.stringify([name, rights, deleted, closings, superseded.length, intents.length])
}
