import { randomBytes } from '@noble/hashes/utils.js'

import { attempt } from '#lib/attempt.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import { type Entry, validateEntry } from '#passwords/core/records/entry.ts'
import type { ListedEntry } from '#passwords/core/vault/listEntries.ts'

import { type EntryForm, entryOfForm, formOf } from './entryForm.ts'

/** An item that is being edited or made, with what is typed. */
export interface OpenEditor {
  /** Chosen once: pressing Save again after a lost answer writes the same item, not a second one. */
  readonly id: string
  /** As it was when the editor opened: a sync meanwhile leaves the form alone. */
  readonly item: ListedEntry | undefined
  /** A login that Android's autofill caught. */
  readonly captured: Entry | undefined
  readonly form: EntryForm
  readonly folder: string
}

export function openEditor(
  { item, captured }: { readonly item?: ListedEntry; readonly captured?: Entry },
  folder: string,
): OpenEditor {
  return {
    id: item?.id ?? bytesToHex(randomBytes(16)),
    item,
    captured,
    form: formOf(item?.entry ?? captured ?? validateEntry({})),
    folder: item?.folder ?? folder,
  }
}

/** As it was before a lock or a reload. */
export const keptEditor = (text: string | undefined): OpenEditor | undefined =>
  text === undefined ? undefined : attempt(() => JSON.parse(text) as OpenEditor)

/** Whether a save that the lock has interrupted went through after all. `saved` is the item since, in all its versions. */
export function hasLanded(
  { item, form }: OpenEditor,
  saved: readonly Pick<ListedEntry, 'entry' | 'ts'>[],
): boolean {
  // Nothing where it is too long to be saved.
  const typed = attempt(() => JSON.stringify(validateEntry(entryOfForm(form))))
  return saved.some(({ entry, ts }) => ts > (item?.ts ?? 0) && JSON.stringify(entry) === typed)
}

/** Whether there is something in it that would be lost. */
export const isChanged = ({ item, captured, form }: OpenEditor): boolean =>
  JSON.stringify(form) !== JSON.stringify(formOf(item?.entry ?? captured ?? validateEntry({})))
