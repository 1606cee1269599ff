import { randomBytes } from '@noble/hashes/utils.js'

import { withLock } from '#lib/withLock.ts'
import { KovraFault, type Said } from '#passwords/core/KovraFault.ts'
import { newId } from '#passwords/core/formats.ts'
import type { Entry } from '#passwords/core/records/entry.ts'
import { earlierEntries } from '#passwords/core/records/entryContent.ts'
import { isPrivate } from '#passwords/core/sharing/folder.ts'
import { MAX_NAME_BYTES } from '#passwords/core/sharing/members.ts'
import type { CsvImport } from '#passwords/core/tools/importCsv.ts'
import type { KovraVault, NewItem } from '#passwords/core/vault/KovraVault.ts'
import { WRITES_AT_ONCE } from '#passwords/core/vault/writeEntries.ts'

import type { OpenSession } from './OpenSession.ts'
import { saidOf } from './said.ts'

export interface ImportOptions {
  /** For the entries that bring no folder of their own. */
  readonly folderId?: string | null | undefined
  readonly keepFolders?: boolean
  /** Read before each round of entries. */
  readonly signal?: Pick<AbortSignal, 'aborted'>
  readonly onProgress?: (saved: number, total: number) => void
}

/** What is saved stays in the vault, whatever came after. */
export interface ImportResult {
  readonly saved: number
  readonly total: number
  readonly rest: CsvImport['entries']
  readonly error: Said | null
}

/** An empty row holds nothing that anybody would miss. */
const isEmpty = ({ reason }: CsvImport['skipped'][number]) =>
  reason instanceof KovraFault && reason.code === 'emptyRow'

type Target = { id: string; name?: never } | { id?: never; name: string }

/** Entries whose save has failed. Its answer may have been lost, and the next try writes the same item, not a second one. */
const triedIds = new WeakMap<Entry, string>()

export async function runImport(
  session: OpenSession,
  { entries, skipped = [] }: Pick<CsvImport, 'entries'> & Partial<CsvImport>,
  { folderId, keepFolders, signal, onProgress }: ImportOptions,
): Promise<ImportResult> {
  const total = entries.length
  const rest = new Set(entries)
  const progress = () => ({ saved: total - rest.size, total })
  const saveAll = async (vault: KovraVault) => {
    const isHeld = heldEntries(vault)
    const noteSaved = (one: CsvImport['entries'][number]) => {
      triedIds.delete(one.entry)
      rest.delete(one)
      session.noteProgress()
      void session.keepImport(progress())
      onProgress?.(total - rest.size, total)
    }
    for (let at = 0; at < total; at += WRITES_AT_ONCE) {
      const items: NewItem[] = []
      for (const one of entries.slice(at, at + WRITES_AT_ONCE)) {
        if (signal?.aborted || session.closed) return
        const { entry, folder } = one
        const name = keepFolders ? fitted(folder) : ''
        const target: Target = !name && folderId ? { id: folderId } : { name: name || 'Imported' }
        if (isHeld(target, entry)) {
          noteSaved(one)
          continue
        }
        const id = triedIds.get(entry) ?? newId(randomBytes)
        triedIds.set(entry, id)
        const into = target.id ?? (await privateFolder(vault, target.name))
        items.push({ folder: into, id, entry, onSaved: () => noteSaved(one) })
      }
      await vault.add(items)
      session.refresh()
    }
  }
  // One at a time, and after a sync: an earlier import may still run, or its last save have landed without an answer.
  void session.keepImport(progress())
  const run = async () => {
    await session.read()
    await session.write(saveAll)
  }
  const error = await withLock(`kovra-import:${session.vault.me}`, run).then(() => null, saidOf)
  // What is in the file alone is told again at the next unlock: whoever wasn't looking would delete it.
  const unreadRows = skipped.filter((one) => !isEmpty(one)).map(({ row }) => row)
  const all = total + unreadRows.length
  const { saved } = progress()
  const left = { saved, total: all, ...(saved === total && { unreadRows }) }
  void session.keepImport(saved < all ? left : null)
  return { saved, total, rest: [...rest], error }
}

/** Whether this very item is there, or was: a file can be imported again after a lock ended it. */
function heldEntries(vault: KovraVault): (target: Target, entry: Entry) => boolean {
  const keyOf = (target: Target, entry: Entry) => JSON.stringify([target, entry])
  const folders = vault.folderList()
  const held = new Set<string>()
  for (const { folder, id, entry } of vault.list()) {
    const places = folders.flatMap(({ id: place, name, owner }) => {
      const copy = vault.history(place, id)
      const targets: Target[] = owner === vault.me ? [{ id: place }, { name }] : [{ id: place }]
      return copy ? [{ copy, targets }] : []
    })
    const item = vault.history(folder, id)
    const copies = places.map(({ copy }) => copy)
    const versions = [entry, ...(item ? earlierEntries(item, copies).map((earlier) => earlier.entry) : [])]
    for (const target of places.flatMap(({ targets }) => targets))
      for (const version of versions) held.add(keyOf(target, version))
  }
  return (target, entry) => held.has(keyOf(target, entry))
}

/** Never a shared one: a name in a file must not hand its passwords to that folder's members. */
async function privateFolder(vault: KovraVault, name: string): Promise<string> {
  const own = vault.folderList().find((folder) => folder.name === name && isPrivate(folder, vault.me))
  return own?.id ?? vault.createFolder(name)
}

/** A long name in a script of three bytes a letter would otherwise stop the import at its first entry. */
function fitted(name: string): string {
  const { read } = new TextEncoder().encodeInto(name.trim(), new Uint8Array(MAX_NAME_BYTES))
  return name.trim().slice(0, read).trim()
}
