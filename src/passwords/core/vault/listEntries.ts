import { compareText } from '#passwords/core/formats.ts'
import type { Entry } from '#passwords/core/records/entry.ts'
import { decodeEntry, mergedEntry } from '#passwords/core/records/entryContent.ts'
import type { EntryRecord, EntryVersion } from '#passwords/core/records/EntryMerger.ts'

import type { VaultState } from './VaultState.ts'

export interface ListedEntry {
  readonly folder: string
  readonly id: string
  readonly entry: Entry
  readonly rev: number
  readonly writer: string
  readonly ts: number
}

/** An item that hasn't changed stays the same object from one listing to the next. */
const listings = new WeakMap<EntryRecord, ListedEntry | undefined>()

/** Favourites first, then by title. An item that doesn't decode is left out. */
export function listEntries(state: VaultState, folderId?: string): ListedEntry[] {
  const { compare } = new Intl.Collator()
  return state
    .folderList()
    .filter(({ id }) => folderId === undefined || id === folderId)
    .flatMap(({ id }) => state.merger.live(id))
    .flatMap((item) => listed(item) ?? [])
    .toSorted(
      (a, b) =>
        Number(b.entry.favorite) - Number(a.entry.favorite) ||
        compare(a.entry.title, b.entry.title) ||
        compareText(a.folder + a.id, b.folder + b.id),
    )
}

function listed(item: EntryRecord): ListedEntry | undefined {
  if (!listings.has(item)) {
    const { folder, id, current } = item
    const { rev, ts } = current
    const content = mergedEntry(item)
    listings.set(item, content && { folder, id, entry: content.entry, rev, writer: writerOf(item), ts })
  }
  return listings.get(item)
}

/** A change of members copies the item in its owner's name, with the time of the original. */
function writerOf({ current, history }: EntryRecord): string {
  const textOf = (version: EntryVersion) => JSON.stringify(decodeEntry(version)?.entry)
  const original = history.findLast((one) => one.ts === current.ts && textOf(one) === textOf(current))
  return (original ?? current).writer
}
