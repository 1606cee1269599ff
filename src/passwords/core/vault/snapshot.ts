// A vault's whole state, sealed for this device, so that an unlock needs no network. Whatever a cursor has passed is in
// here, applied or still waiting.

import { wipe } from '#lib/bytes/wipe.ts'
import { openBytes, sealBytes } from '#lib/crypto/sealBytes.ts'
import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'
import { isRecord } from '#lib/isRecord.ts'
import { jsonBytes, labelled, parseJson } from '#passwords/core/formats.ts'
import { decodeCard, encodeCard } from '#passwords/core/keys/card.ts'
import { versionsOf } from '#passwords/core/records/EntryMerger.ts'
import { decodeRecordPart } from '#passwords/core/records/recordParts.ts'
import { type VaultRecord, factsOf } from '#passwords/core/records/VaultRecord.ts'
import { epochJson, parseEpochs } from '#passwords/core/sharing/epochs.ts'
import { folderJson, parseFolder } from '#passwords/core/sharing/folder.ts'
import { mergeIntents, parseIntents } from '#passwords/core/sharing/intents.ts'
import { readGrant } from '#passwords/core/sharing/sealedGrant.ts'

import type { VaultState } from './VaultState.ts'

export type VaultSnapshot = Uint8Array

/**
 * Derived from what `describe` returns, so a field renamed or removed there stops the restoring
 * functions from compiling.
 */
type Stored = ReturnType<typeof describe>

/**
 * Sealing and opening must pass the same bytes here, or the snapshot doesn't open.
 */
const boundData = () => labelled('snapshot')

export function snapshot(state: VaultState, key: Uint8Array): VaultSnapshot {
  // A closed vault has lost its folders, and that emptied state must not be sealed as if it were
  // the vault's.
  state.assertOpen()
  const plain = jsonBytes(describe(state))
  const sealed = sealBytes(key, plain, boundData(), state.rng)
  // The JSON holds the bodies of items as readable hex, so its buffer is wiped as soon as the
  // sealed copy exists.
  wipe(plain)
  return sealed
}

/** Into a new vault. Throws for another key, a changed byte or another version, before anything is taken. */
export function restore(state: VaultState, key: Uint8Array, sealed: VaultSnapshot): void {
  const stored = open(key, sealed)
  restoreFolders(state, stored)
  restoreEntries(state, stored)
  restoreWaiting(state, stored)
  // Last: if anything above threw, the next sync reads from the start.
  for (const [bucket, cursor] of stored.cursors) state.reader.cursors.set(bucket, cursor)
  state.reader.sawBlock(stored.head)
}

/** The last tab to write would otherwise forget that somebody has still to be removed, or to get the key. */
export function takeChangesFrom(state: VaultState, key: Uint8Array, sealed: VaultSnapshot): void {
  // Only these parts are taken. The other snapshot's entries and cursors stay out, so this vault's
  // own cursors still lead it to whatever it hasn't read itself.
  const { folders, unposted, rotations, cards } = open(key, sealed)
  restoreCards(state, cards)
  // Replaces the earlier list instead of adding to it. The next `describe` writes it ahead of this
  // vault's own jobs and drops a job whose epoch isn't above the one in `rotated`: with 3 there,
  // epoch 3 goes and epoch 4 stays.
  state.rotationsElsewhere = rotations
  for (const [intent, id] of unposted) {
    const [folder, theirs] = [state.folders.get(id), folders.find((one) => one.id === id)]
    if (!folder || !theirs || folder.intents.some((one) => one.id === intent)) continue
    const joined = { ...folder, intents: mergeIntents(folder.intents, parseIntents(theirs.intents)) }
    state.folders.set(id, joined)
    state.unposted.set(id + intent, id)
    state.forgetOvertaken(joined)
  }
}

function open(key: Uint8Array, sealed: VaultSnapshot): Stored {
  const plain = openBytes(key, sealed, boundData())
  const parsed = parseJson(plain)
  wipe(plain)
  // A change of shape that stored snapshots can't satisfy needs a new number both here and in
  // `describe`.
  if (!isRecord(parsed) || parsed['v'] !== 1) throw new Error('unknown snapshot version')
  // The seal proves that `describe` wrote it.
  return parsed as Stored
}

/**
 * Turns maps and sets into arrays and bytes into hex, since JSON has none of them. What the
 * restoring functions can work out again, such as a decoded part or a grant, is left out.
 */
function describe(state: VaultState) {
  const { reader } = state
  return {
    v: 1,
    dev: state.deviceId,
    cursors: [...reader.cursors],
    parts: [...reader.pendingParts].map(([bucket, parts]) => {
      // `part` is dropped because `restoreWaiting` decodes it again from `plain`.
      const stored = parts.map(({ part: _, plain, ...place }) => ({ ...place, plain: bytesToHex(plain) }))
      return [bucket, stored] as const
    }),
    folders: [...state.folders.values()].map((folder) => {
      // These fields stand beside what `folderJson` gives, and `restoreFolders` takes them off
      // again before `parseFolder` gets the rest.
      const { id, sharedId, rev, sha, superseded } = folder
      return { id, sharedId, rev, sha, ...folderJson(folder), superseded: superseded.map(epochJson) }
    }),
    entries: state.merger.all().map((item) => ({
      folder: item.folder,
      id: item.id,
      versions: versionsOf(item).map(({ sha: _, body, ...facts }) => ({ ...facts, body: bytesToHex(body) })),
    })),
    deferred: [...state.deferred.values()].map(recordJson),
    // The last one of a folder counts.
    rotations: [
      ...state.rotationsElsewhere.filter(({ folder, epoch }) => epoch > (state.rotated.get(folder) ?? 0)),
      ...state.rotations.values(),
    ],
    unposted: [...state.unposted].map(([key, folder]) => [key.slice(folder.length), folder] as const),
    collided: [...state.collided],
    ignored: [...state.ignored],
    head: reader.headBlock,
    cards: [...state.cards.values()]
      .filter((card) => card !== state.card)
      .map((card) => [bytesToHex(card.vaultId), bytesToHex(encodeCard(card))] as const),
    pending: [...state.pending].map(({ block, opened: { generation, context, body, signature } }) => ({
      block,
      generation,
      context: bytesToHex(context),
      body: bytesToHex(body),
      signature: bytesToHex(signature),
    })),
    unverified: [...state.unverified].map(({ record, block, key, folder }) => ({
      record: recordJson(record),
      block,
      folder,
      key: bytesToHex(key),
    })),
    late: [...state.lateWrites].map((record) => ({ record: recordJson(record) })),
  }
}

function restoreFolders(state: VaultState, stored: Stored): void {
  state.deviceId = stored.dev
  // Without `sharedId` its owner calls it the same.
  for (const { id, sharedId = id, rev, sha, superseded, ...json } of stored.folders) {
    // An unreadable folder stops the whole restore, and the cursors are then still unset.
    const body = parseFolder(json)
    if (!body) throw new Error('damaged snapshot')
    const ids = { id, sharedId }
    state.folders.set(id, { ...body, ...ids, rev, sha, superseded: parseEpochs(superseded) ?? [] })
    // The folders went straight into the map, so the state has to be told of their revisions here,
    // those of the intents included.
    for (const one of [{ rev }, ...body.intents]) state.observeFolderRev(one.rev)
  }
  restoreCards(state, stored.cards)
  // Has to follow the folders, because the record is filed under the id of the folder that
  // `folderOf` finds for its owner. A record without such a folder is dropped.
  for (const record of stored.deferred.map(readRecord)) {
    const owner = parseFolder(parseJson(record.body))?.owner
    const folder = owner && state.folderOf(record.folder, owner)
    if (folder) state.deferred.set(folder.id, record)
  }
  // `describe` lists the jobs from elsewhere first, so for the same folder this vault's own job
  // overwrites the other one.
  for (const job of stored.rotations) state.rotations.set(job.folder, job)
  // The folder's id was cut off the front of the key and is put back: the key `abcd` of folder
  // `ab` is stored as `cd` and `ab`.
  for (const [intent, folder] of stored.unposted) state.unposted.set(folder + intent, folder)
  for (const folder of stored.collided) state.collided.add(folder)
}

function restoreCards(state: VaultState, cards: Stored['cards']): void {
  for (const [, card] of cards) state.holdCard(decodeCard(hexToBytes(card)))
}

function restoreEntries(state: VaultState, stored: Stored): void {
  // Versions are merged one by one, like records that have been read, instead of being put in
  // place as a finished item.
  for (const { folder, id, versions } of stored.entries)
    for (const { block, sup, body, ...facts } of versions)
      state.merger.apply({ ...facts, folder, id, body: hexToBytes(body) }, block, { sup })
  for (const [key, ignored] of stored.ignored) state.ignored.set(key, ignored)
  for (const { record } of stored.late) state.lateWrites.add(readRecord(record))
}

function restoreWaiting(state: VaultState, stored: Stored): void {
  for (const [bucket, parts] of stored.parts) {
    // The decoded `plain` has to come after the spread, or the hex string would stay in its place.
    // A part that no longer decodes is left out.
    const pending = parts.flatMap((one) => {
      const plain = hexToBytes(one.plain)
      const part = decodeRecordPart(plain)
      return part ? [{ ...one, plain, part }] : []
    })
    state.reader.pendingParts.set(bucket, pending)
  }
  for (const { block, generation, context, body, signature } of stored.pending) {
    const proof = { context: hexToBytes(context), body: hexToBytes(body), signature: hexToBytes(signature) }
    // The grant itself isn't stored but read again from its bytes, and one that can't be read is
    // dropped.
    const opened = readGrant({ generation, ...proof })
    if (opened) state.pending.add({ grant: opened.grant, opened, block })
  }
  // An item stored without a folder of its own falls back to that of its record.
  for (const { record, block, key, folder = record.folder } of stored.unverified)
    state.unverified.add({ record: readRecord(record), block, key: hexToBytes(key), folder })
}

function recordJson(record: VaultRecord) {
  const { body, signature } = record
  return { ...factsOf(record), body: bytesToHex(body), signature: signature && bytesToHex(signature) }
}

/**
 * The reverse of `recordJson`. A record without a signature gets `undefined` back.
 */
function readRecord({ body, signature, ...facts }: ReturnType<typeof recordJson>): VaultRecord {
  return { ...facts, body: hexToBytes(body), signature: signature ? hexToBytes(signature) : undefined }
}
