// Grants addressed to this vault. One for a new folder waits for the person; a newer key for a folder that the vault
// already follows is taken at once, if the owner's pinned card signed it.

import { KovraFault } from '#passwords/core/KovraFault.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { type Hex, hexToBytes } from '#lib/encoding/hex.ts'
import { groupBy } from '#lib/groupBy.ts'
import type { BucketClient, BucketLog } from '#passwords/core/BucketClient.ts'
import { inboxBucket } from '#passwords/core/keys/buckets.ts'
import { type VaultCard, cardFingerprint } from '#passwords/core/keys/card.ts'
import { type FolderEpoch, earlier, winsCollision } from '#passwords/core/sharing/epochs.ts'
import { type FolderBody, type FolderState, currentEpoch } from '#passwords/core/sharing/folder.ts'
import type { Grant } from '#passwords/core/sharing/grant.ts'
import { openGrant } from '#passwords/core/sharing/sealedGrant.ts'

import type { ReadRound } from './ChainReader.ts'
import {
  applyFolder,
  folderRecord,
  ownBuckets,
  postFolderRecord,
  refreshOwnFolders,
} from './folderRecords.ts'
import type { PendingGrant, VaultState } from './VaultState.ts'

export const inboxBuckets = (state: VaultState): Hex[] =>
  state.months().map((month) => inboxBucket(state.card, month))

/** Answers with the number of grants taken and deferred records posted. */
export async function syncInbox(state: VaultState, round: ReadRound, client: BucketClient): Promise<number> {
  let taken = await applyDeferredRotations(state, client).catch(() => 0)
  const hold = (posts: readonly BucketLog[]) => {
    for (const { bucket, payload, block } of posts) {
      const opened = openGrant(state.keys, bucket, payload)
      // Nobody shares with themselves, but anybody can claim to be this vault.
      if (opened && opened.grant.from !== state.me) state.pending.add({ grant: opened.grant, opened, block })
    }
  }
  for (const bucket of inboxBuckets(state)) await state.reader.fresh(round, bucket, hold)
  for (const pending of state.pending) if (await followGrant(state, pending, client)) taken++
  return taken
}

async function followGrant(state: VaultState, pending: PendingGrant, client: BucketClient): Promise<boolean> {
  const { grant, opened } = pending
  const folder = state.folderOf(grant.folder, grant.from)
  if (!folder) return false
  if (!folder.ownerCard || !isNewer(grant, folder)) {
    state.pending.delete(pending)
    return false
  }
  // A folder that the person dropped comes back only with their consent.
  if (folder.deleted) return false
  const card = await state.cardFor(grant.from, folder.ownerCard)
  if (!card || !state.pending.delete(pending) || !opened.verify(card)) return false

  // The new key is used from now on, whether or not its record can be posted yet.
  const record = acceptedRecord(state, grant, folder.ownerCard)
  applyFolder(state, record)
  state.deferred.set(folder.id, record)
  await applyDeferredRotations(state, client).catch(() => 0)
  return true
}

const isNewer = (grant: Grant, folder: FolderState): boolean => outranks(grant, currentEpoch(folder))

function outranks(grant: Grant, rival: Pick<FolderEpoch, 'epoch' | 'key'>): boolean {
  if (grant.epoch !== rival.epoch) return grant.epoch > rival.epoch
  return winsCollision(grant.folder, hexToBytes(grant.key), rival)
}

/** Answers with the number of records posted. */
export async function applyDeferredRotations(state: VaultState, client: BucketClient): Promise<number> {
  let posted = 0
  for (const [id, record] of state.deferred) {
    if ((state.folders.get(id)?.rev ?? Infinity) <= record.rev) {
      await postFolderRecord(state, record, client)
      posted++
    }
    if (state.deferred.get(id) === record) state.deferred.delete(id)
  }
  return posted
}

/** For the person: one for each folder and sender, the highest epoch. */
export function pendingGrants(state: VaultState): PendingGrant[] {
  const offers = [...state.pending].filter(
    ({ grant }) => state.folderOf(grant.folder, grant.from)?.deleted !== false,
  )
  return [...groupBy(offers, ({ grant }) => grant.folder + grant.from).values()].map(newest)
}

export async function acceptGrant(state: VaultState, pending: PendingGrant, card: VaultCard): Promise<void> {
  state.assertOpen()
  const known = state.knownFingerprints(pending.grant.from)
  if (known.length > 0 && !known.includes(cardFingerprint(card)))
    throw new KovraFault(
      'otherCard',
      "this share is signed by a different card than the one you already have for that vault. Someone may be impersonating them: don't accept it, and check with them directly",
    )
  if (!pending.opened.verify(card)) throw new KovraFault('unsigned', 'this grant was not signed by that card')
  state.holdCard(card)
  // Another device may have accepted a newer key, or an older one, and only the newer grant says where that one has ended.
  await refreshOwnFolders(state, await state.reader.beginRead(ownBuckets(state)))
  const signed = sameOffer(state, pending, card)
  const { grant } = newest([pending, ...signed])
  const folder = state.folderOf(grant.folder, grant.from)
  const isTaken = folder && !folder.deleted && !isNewer(grant, folder)
  if (!isTaken) await takeOffer(state, grant, card)
  for (const one of signed) state.pending.delete(one)
}

async function takeOffer(state: VaultState, grant: Grant, card: VaultCard): Promise<void> {
  const record = acceptedRecord(state, grant, cardFingerprint(card))
  try {
    applyFolder(state, record, await postFolderRecord(state, record, state.client))
  } finally {
    wipe(record.body)
  }
}

/** With the sender's card, only what that card has signed. */
export function declineGrant(state: VaultState, pending: PendingGrant, card?: VaultCard): void {
  for (const one of sameOffer(state, pending, card)) state.pending.delete(one)
}

/** Anybody can write one in another's name, and with a higher epoch it hides theirs. */
export function offerSignedBy(
  state: VaultState,
  pending: PendingGrant,
  card: VaultCard,
): PendingGrant | undefined {
  const [first, ...more] = sameOffer(state, pending, card)
  return first && newest([first, ...more])
}

function sameOffer(state: VaultState, { grant: { folder, from } }: PendingGrant, card?: VaultCard) {
  return [...state.pending].filter(
    ({ grant, opened }) => grant.folder === folder && grant.from === from && (!card || opened.verify(card)),
  )
}

const newest = (grants: readonly [PendingGrant, ...PendingGrant[]]) =>
  grants.reduce((best, one) => {
    const { epoch, key } = one.grant
    return outranks(best.grant, { epoch, key: hexToBytes(key) }) ? best : one
  })

function acceptedRecord(state: VaultState, grant: Grant, ownerCard: string) {
  const { folder: sharedId, epoch, name, from: owner, rights, policy, members } = grant
  const earlierEpochs = (state.folderOf(sharedId, owner)?.epochs ?? [])
    .filter((one) => one.epoch !== epoch)
    .map((one) => ({ ...one, closedAt: earlier(one.closedAt, closingBlock(grant, one.epoch)) }))
  const key = hexToBytes(grant.key)
  const epochs = [...earlierEpochs, { epoch, key, shared: true, members, closedAt: null, openedAt: null }]
  const folder: FolderBody = {
    name,
    owner,
    ownerCard,
    rights,
    policy,
    policies: {},
    deleted: false,
    epochs,
    intents: [],
  }
  const record = folderRecord(state, sharedId, folder)
  wipe(key)
  return record
}

/** A grant names only the newest closed epochs; an older one was closed no later than the oldest of them. */
function closingBlock({ closed }: Grant, epoch: number): number | null {
  return closed.toSorted((a, b) => a.epoch - b.epoch).find((one) => one.epoch >= epoch)?.block ?? null
}
