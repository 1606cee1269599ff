import { KovraFault } from '#passwords/core/KovraFault.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'
import { groupBy } from '#lib/groupBy.ts'
import type { BucketClient } from '#passwords/core/BucketClient.ts'
import { isId, newId } from '#passwords/core/formats.ts'
import { cardBucket } from '#passwords/core/keys/buckets.ts'
import { type VaultCard, cardFingerprint } from '#passwords/core/keys/card.ts'
import {
  type CardExtension,
  type CardList,
  type CardMatch,
  publishedCard,
  publishedExtension,
} from '#passwords/core/keys/publishedCard.ts'
import type { VaultKeys } from '#passwords/core/keys/vaultKeys.ts'
import type { Entry } from '#passwords/core/records/entry.ts'
import { changedEntry, isChangedByOthers, movedEntry } from '#passwords/core/records/entryContent.ts'
import type { EntryRecord } from '#passwords/core/records/EntryMerger.ts'
import { type FolderState, isWithin } from '#passwords/core/sharing/folder.ts'
import { MAX_NAME_BYTES, type Policy, type Rights } from '#passwords/core/sharing/members.ts'

import { CardConflictError, fetchCards, fetchExtension } from './cardDirectory.ts'
import { ownBuckets, refreshOwnFolders, writeFolder } from './folderRecords.ts'
import {
  acceptGrant,
  applyDeferredRotations,
  declineGrant,
  inboxBuckets,
  offerSignedBy,
  pendingGrants,
  syncInbox,
} from './inbox.ts'
import { type ListedEntry, listEntries } from './listEntries.ts'
import {
  finishRotations,
  finishRotationsQuietly,
  leaveRemovedKey,
  noteRemoval,
  revoke,
  share,
  unfinishedFolders,
} from './membership.ts'
import { folderBuckets, retryUnverified, syncFolderEntries } from './readEntries.ts'
import { takeUpAbandoned } from './realise.ts'
import { type UnfinishedRotation, unfinishedRotations } from './rotationPlan.ts'
import { type VaultSnapshot, restore, snapshot, takeChangesFrom } from './snapshot.ts'
import { type IgnoredEntry, type PendingGrant, type VaultOptions, VaultState } from './VaultState.ts'
import { type EntryChange, allWritten, idAtHome, repeatLateWrites, writeEntryRecord } from './writeEntries.ts'

/** Long enough that a long import doesn't read them all the time. */
const FOLDERS_READ_MS = 5000

export interface SyncCounts {
  readonly entries: number
  readonly folders: number
  readonly grants: number
}

type NextEntry = (
  item: EntryRecord | undefined,
) => (Pick<EntryChange, 'body' | 'rev'> & { readonly ts?: number }) | undefined

export interface NewItem {
  readonly folder: string
  readonly id: string
  readonly entry: Partial<Entry>
  readonly onSaved: () => void
}

/** The live vault of one unlock: folders and items, read from and written to the buckets of a `BucketClient`. */
export class KovraVault {
  readonly me: string
  readonly card: VaultCard
  readonly #state: VaultState

  constructor(keys: VaultKeys, client: BucketClient, options: VaultOptions) {
    this.#state = new VaultState(keys, client, options)
    this.me = this.#state.me
    this.card = this.#state.card
  }

  /** Reads what is new, and posts through `chain` what was left unfinished. Answers with how much changed. */
  async sync({ chain = this.#state.client } = {}): Promise<SyncCounts> {
    const changed = await this.read(chain)
    await this.carryOn(chain)
    return changed
  }

  /** What the inbox brings is noted through `chain`. */
  async read(chain = this.#state.client): Promise<SyncCounts> {
    const state = this.#state
    const ofFolders = state.folderList().flatMap((folder) => folderBuckets(state, folder))
    const buckets = [...ownBuckets(state), ...inboxBuckets(state), ...ofFolders.map(({ bucket }) => bucket)]
    const round = await state.reader.beginRead(buckets)
    const folders = await refreshOwnFolders(state, round)
    const grants = await syncInbox(state, round, chain)
    let entries = 0
    for (const folder of state.folderList()) entries += await syncFolderEntries(state, round, folder)
    entries += await retryUnverified(state)
    takeUpAbandoned(state, round.final)
    return { entries, folders, grants }
  }

  /** Takes as long as the folders with unfinished changes of members have items. Answers whether there was anything to do. */
  async carryOn(chain: BucketClient): Promise<boolean> {
    const state = this.#state
    const isDue = state.lateWrites.size > 0 || unfinishedFolders(state).size > 0
    const repeatLate = () => repeatLateWrites(state, chain).catch(() => undefined)
    await Promise.all([finishRotationsQuietly(state, chain), repeatLate()])
    // Some had to wait for a new key.
    await repeatLate()
    return isDue
  }

  list(folder?: string): ListedEntry[] {
    return listEntries(this.#state, folder)
  }

  history(folder: string, id: string): EntryRecord | undefined {
    return this.#state.merger.get(folder, id)
  }

  /** The item's other copies: a move leaves its earlier versions behind, and may give it another id. */
  elsewhere(folder: string, id: string): EntryRecord[] {
    const { merger } = this.#state
    const left = groupBy(
      merger.all().filter(({ current }) => current.op === 'del'),
      idAtHome,
    )
    const copiesOf = (one: string): EntryRecord[] => [
      ...merger.copies(one),
      ...(left.get(one) ?? []).flatMap((item) => copiesOf(item.id)),
    ]
    return copiesOf(id).filter((copy) => copy !== merger.get(folder, id))
  }

  /** The item, also where another device has moved it meanwhile, unless somebody reads it there who couldn't before. */
  whereIs(folder: string, id: string): EntryRecord | undefined {
    const { folders, merger } = this.#state
    const old = folders.get(folder)
    if (!old) return undefined
    const places = this.folderList().filter((one) => one.rights === 'write' && isWithin(one, old))
    const copies = [idAtHome({ folder, id }), id].flatMap((one) => merger.copies(one))
    return [merger.get(folder, id), ...copies].find(
      (copy) => copy?.current.op === 'put' && places.some((one) => one.id === copy.folder),
    )
  }

  ignoredEntries(): IgnoredEntry[] {
    return [...this.#state.ignored.values()]
  }

  /** The person has read that this writer's items were set aside. */
  forgetIgnored(folder: string, writer: string): void {
    const { ignored } = this.#state
    for (const [key, one] of ignored) if (one.folder === folder && one.writer === writer) ignored.delete(key)
  }

  /**
   * Writes only what `entry` names and what differs from `before`, the item as the person began to edit it. The change goes after
   * an item that was moved away from some of its readers. Answers with the item's id.
   */
  async put(
    folder: string,
    entry: Partial<Entry>,
    id = newId(this.#state.rng),
    before?: Entry,
  ): Promise<string> {
    const isEdit = before !== undefined || this.history(folder, id)?.current.op === 'put'
    const change = (item: EntryRecord | undefined) => ({ body: changedEntry(item, { entry, before }) })
    const isWritten = await this.#write('put', folder, id, (item) =>
      isEdit && item?.current.op === 'del' ? undefined : change(item),
    )
    if (isWritten) return id
    await this.read()
    const now = this.whereIs(folder, id)
    if (now) return this.put(now.folder, entry, now.id, before)
    await this.#write('put', folder, id, change)
    return id
  }

  /** Posts new items together, or none if one of their folders can't take it. Fails once all have ended. */
  async add(items: readonly NewItem[]): Promise<void> {
    for (const [folder, into] of groupBy(items, (item) => item.folder))
      await this.#freshenTarget(
        folder,
        into.map(({ id }) => id),
      )
    await allWritten(
      items.map(async ({ folder, id, entry, onSaved }) => {
        await this.#writeNow('put', folder, id, (item) => ({
          body: changedEntry(item, { entry, before: undefined }),
        }))
        onSaved()
      }),
    )
  }

  async remove(folder: string, id: string): Promise<void> {
    await this.#write('del', folder, id, () => ({ body: new Uint8Array() }))
  }

  /**
   * Writes before it deletes: a failure in between leaves two copies, never none. The deletion loses to any edit that this
   * device hasn't read yet, but not to the copy that a change of members makes. Answers with the item's id there.
   */
  async move(from: string, id: string, to: string, entry: Partial<Entry>, before?: Entry): Promise<string> {
    await this.#freshenTarget(to, [id], true)
    await this.#freshen(from, true)
    if (this.history(from, id)?.current.op === 'del') {
      await this.read()
      const now = this.whereIs(from, id)
      if (now) return this.move(now.folder, now.id, to, entry, before)
    }
    // Fails where it can't: the item would go without what was saved last.
    await repeatLateWrites(this.#state, this.#state.client, { folder: from, id })
    const item = this.history(from, id)
    // What others have written into a shared folder's copy must change nothing of the one that the new folder has already. Moved
    // again after a lost answer, it finds the copy that it has made there.
    let idThere = id
    while (
      from !== to &&
      (this.#mayHaveBeenIn(to, idThere) || isChangedByOthers(item, this.history(to, idThere), this.me))
    )
      idThere = idAtHome({ folder: from, id: idThere })
    await this.#write('put', to, idThere, (there) => ({ body: movedEntry(item, there, { entry, before }) }))
    if (from === to || item?.current.op !== 'put') return idThere
    const { rev, ts } = item.current
    await this.#write('del', from, id, () => ({ body: new Uint8Array(), rev: rev + 1, ts: ts + 1 }))
    return idThere
  }

  folderList(): FolderState[] {
    return this.#state.folderList()
  }

  /** Answers with the folder's id. */
  async createFolder(name: string): Promise<string> {
    const state = this.#state
    const named = { name: folderName(name), owner: this.me, ownerCard: null, rights: 'write' } as const
    const [id, key] = [newId(state.rng), state.rng(32)]
    const epochs = [{ epoch: 0, key, shared: false, members: [], closedAt: null, openedAt: null }]
    const writing = writeFolder(state, id, {
      ...named,
      policy: null,
      policies: {},
      deleted: false,
      epochs,
      intents: [],
    })
    wipe(key)
    await writing
    return id
  }

  async renameFolder(id: string, name: string): Promise<void> {
    const [state, named] = [this.#state, folderName(name)]
    // It would bring back a folder that another device has deleted.
    await refreshOwnFolders(state, await state.reader.beginRead(ownBuckets(state)))
    await writeFolder(state, id, { ...state.ownFolder(id), name: named })
  }

  /**
   * Hides the folder in this vault; nothing leaves the chain. `known` has the ids of the items that the person saw in it: what
   * another device has saved there since keeps the folder.
   */
  async deleteFolder(id: string, known?: ReadonlySet<string>): Promise<void> {
    const state = this.#state
    const ofFolder = folderBuckets(state, state.folder(id)).map(({ bucket }) => bucket)
    const round = await state.reader.beginRead([...ownBuckets(state), ...ofFolder])
    await refreshOwnFolders(state, round)
    await syncFolderEntries(state, round, state.folder(id))
    if (known && this.list(id).some((item) => !known.has(item.id)))
      throw new KovraFault('newInFolder', 'items were saved in this folder elsewhere')
    await writeFolder(state, id, { ...state.folder(id), deleted: true })
  }

  share(folder: string, card: VaultCard, rights: Rights, policy: Policy | null = null): Promise<void> {
    return share(this.#state, folder, card, rights, policy)
  }

  /** Already counts on this device. `revoke` carries it out, as does any later sync. */
  noteRemoval(folder: string, member: string): Promise<void> {
    return noteRemoval(this.#state, folder, member)
  }

  revoke(folder: string, member: string): Promise<void> {
    return revoke(this.#state, folder, member)
  }

  unfinishedRotations(): UnfinishedRotation[] {
    return unfinishedRotations(this.#state)
  }

  finishRotations(client = this.#state.client, force = false): Promise<number> {
    return finishRotations(this.#state, client, force)
  }

  /** How many accepted keys still have to be written to the vault's own bucket. */
  pendingRotations(): number {
    return this.#state.deferred.size
  }

  applyDeferredRotations(client = this.#state.client): Promise<number> {
    return applyDeferredRotations(this.#state, client)
  }

  pendingGrants(): PendingGrant[] {
    return pendingGrants(this.#state)
  }

  acceptGrant(pending: PendingGrant, sender: VaultCard): Promise<void> {
    return acceptGrant(this.#state, pending, sender)
  }

  declineGrant(pending: PendingGrant, card?: VaultCard): void {
    declineGrant(this.#state, pending, card)
  }

  offerSignedBy(pending: PendingGrant, card: VaultCard): PendingGrant | undefined {
    return offerSignedBy(this.#state, pending, card)
  }

  /** Answers with the card's block. Without the extension, others send first-generation grants. */
  async publishCard(): Promise<number> {
    const block = await this.#publish(publishedCard)
    await this.publishExtension().catch(() => undefined)
    return block
  }

  async publishExtension(): Promise<number | undefined> {
    return (await this.fetchExtension(this.card)) ? undefined : this.#publish(publishedExtension)
  }

  async isCardPublished(): Promise<boolean> {
    const own = cardFingerprint(this.card)
    return (await this.fetchCards(this.me, (_, fingerprint) => fingerprint === own)).cards.length > 0
  }

  fetchExtension(card: VaultCard): Promise<CardExtension | undefined> {
    return fetchExtension(this.#state.client, bytesToHex(card.vaultId), card)
  }

  fetchCards(vaultId: string, match?: CardMatch): Promise<CardList> {
    return fetchCards(this.#state.client, vaultId, match)
  }

  async fetchCard(vaultId: string): Promise<VaultCard | undefined> {
    const { cards, conflict } = await this.fetchCards(vaultId)
    if (conflict) throw new CardConflictError(vaultId, cards)
    return cards[0]
  }

  knownCard(vaultId: string): VaultCard | undefined {
    const known = this.#state.knownFingerprints(vaultId)
    return known.flatMap((fingerprint) => this.#state.cachedCard(vaultId, fingerprint) ?? [])[0]
  }

  snapshot(key: Uint8Array): VaultSnapshot {
    return snapshot(this.#state, key)
  }

  restore(key: Uint8Array, sealed: VaultSnapshot): void {
    restore(this.#state, key, sealed)
  }

  takeChangesFrom(key: Uint8Array, sealed: VaultSnapshot): void {
    takeChangesFrom(this.#state, key, sealed)
  }

  /** Wipes the folder keys and the items. The `VaultKeys` stay the caller's to wipe. */
  close(): void {
    this.#state.close()
  }

  /** Before this vault came into it. What it writes could lose to the others' deletion, or take up what the item was then. */
  #mayHaveBeenIn(id: string, item: string): boolean {
    const { folders, merger } = this.#state
    const wasShared = merger
      .copies(item)
      .some(({ folder }) => folders.get(folder)?.epochs.some(({ shared }) => shared))
    return wasShared && !merger.get(id, item) && folders.get(id)?.owner !== this.me
  }

  /** Answers whether there was something to write. */
  async #write(op: 'put' | 'del', folder: string, id: string, next: NextEntry): Promise<boolean> {
    await (op === 'put'
      ? this.#freshenTarget(folder, [id])
      : this.#freshen(folder, this.history(folder, id) !== undefined))
    return this.#writeNow(op, folder, id, next)
  }

  async #writeNow(op: 'put' | 'del', folder: string, id: string, next: NextEntry): Promise<boolean> {
    const state = this.#state
    if (state.folder(folder).rights !== 'write')
      throw new KovraFault('readOnly', 'this folder is read-only for you')
    if (!isId(id)) throw new Error('bad entry id')
    if (op === 'put') await this.#repeatLate(folder, id)
    const made = next(state.merger.get(folder, id))
    if (!made) return false
    await writeEntryRecord(state, { op, folder, id, ts: state.now(), ...made }, state.client)
    // A change of members may have ended its key meanwhile, and the list would lack it until the next sync.
    await this.#repeatLate(folder, id)
    return true
  }

  /** An edit builds on what was saved too late. Where that can't be written again yet, it must not keep the person from saving. */
  async #repeatLate(folder: string, id: string): Promise<void> {
    await repeatLateWrites(this.#state, this.#state.client, { folder, id }).catch(() => undefined)
  }

  /** Fails once where another device has shared the folder: what comes into it was meant for nobody else. */
  async #freshenTarget(
    folder: string,
    ids: readonly string[],
    withItems = ids.some((id) => this.history(folder, id)),
  ): Promise<void> {
    await this.#freshen(folder, withItems)
    const isNew = ids.some((id) => this.history(folder, id)?.current.op !== 'put')
    if (isNew && this.#state.sharedElsewhere.delete(folder))
      throw new KovraFault('sharedSince', 'this folder has been shared meanwhile')
  }

  /** Before a write to a shared folder, or over an item: what other devices and people have done meanwhile counts. */
  async #freshen(id: string, withItems: boolean): Promise<void> {
    const state = this.#state
    const isShared = state.folder(id).epochs.some(({ shared }) => shared)
    // Another device may have deleted the folder, and what is saved in it then would be seen nowhere.
    const isDue = isShared || state.now() - state.foldersReadAt > FOLDERS_READ_MS
    if (!isDue && !withItems) return
    const ofFolder = withItems ? folderBuckets(state, state.folder(id)).map(({ bucket }) => bucket) : []
    const ofMembers = isShared ? inboxBuckets(state) : []
    const round = await state.reader.beginRead([
      ...(isDue ? ownBuckets(state) : []),
      ...ofMembers,
      ...ofFolder,
    ])
    if (isDue) await refreshOwnFolders(state, round)
    if (isShared) {
      await syncInbox(state, round, state.client)
      // Somebody may have been removed, and must not get this write under the key that they still hold.
      await leaveRemovedKey(state, id)
    }
    if (!withItems) return
    await syncFolderEntries(state, round, state.folder(id))
    // The card of somebody who has saved for the first time isn't known yet.
    await retryUnverified(state).catch(() => undefined)
  }

  async #publish(make: typeof publishedCard): Promise<number> {
    const { keys, rng, client } = this.#state
    this.#state.assertOpen()
    return (await client.post([{ bucket: cardBucket(this.me), payload: make(keys, rng) }])).block
  }
}

function folderName(name: string): string {
  if (name.trim() === '' || utf8ToBytes(name).length > MAX_NAME_BYTES)
    throw new KovraFault('folderName', 'folder name must be 1–256 bytes')
  return name.trim()
}
