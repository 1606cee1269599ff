import { randomBytes } from '@noble/hashes/utils.js'

import { attempt } from '#lib/attempt.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import { type Entry, validateEntry } from '#passwords/core/records/entry.ts'
import { changedFields } from '#passwords/core/records/entryContent.ts'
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

/** As it was before a lock or a reload. Nothing where it can't be read: that must not keep Kovra from opening. */
export const keptEditor = (text: string | undefined): OpenEditor | undefined =>
  attempt(() => {
    const editor = JSON.parse(text ?? '') as OpenEditor
    return entryOfForm(editor.form) && editor
  })

/** The password that was copied from the generator's page and that no item has yet: it may be in use already. */
export const keptCopy = (text: string | undefined): string | undefined =>
  attempt(() => (JSON.parse(text ?? '') as { readonly copied?: string }).copied)

/** What `keptEditor` and `keptCopy` read. */
export const textToKeep = (editor: OpenEditor | undefined, copied: string | undefined): string | undefined =>
  editor || copied !== undefined ? JSON.stringify({ ...editor, copied }) : undefined

const shown = (entry: Entry): Entry => entryOfForm(formOf(entry))
const shownBefore = ({ item }: OpenEditor) => (item ? shown(item.entry) : validateEntry({}))

/** Whether the save that a lock interrupted went through. `saved` is the item since, in all its versions. */
export function hasLanded(editor: OpenEditor, saved: readonly Pick<ListedEntry, 'entry' | 'ts'>[]): boolean {
  const { item, form } = editor
  // Nothing where it is too long to be saved.
  const typed = attempt(() => changedFields(shownBefore(editor), validateEntry(entryOfForm(form))))
  const has = (entry: Entry) => typed && Object.keys(changedFields(shown(entry), typed)).length === 0
  return saved.some(({ entry, ts }) => ts > (item?.ts ?? 0) && has(entry))
}

/** Whether a field that was typed here has another new value in `saved`, the item as it is now. */
export function isOvertaken(editor: OpenEditor, saved: Entry): boolean {
  const before = shownBefore(editor)
  const newer = changedFields(before, shown(saved))
  const typed = changedFields(before, entryOfForm(editor.form))
  return Object.keys(changedFields(shown(saved), typed)).some((key) => key in newer)
}

/** Whether there is something in it that would be lost. */
export const isChanged = ({ item, captured, form }: OpenEditor): boolean =>
  JSON.stringify(form) !== JSON.stringify(formOf(item?.entry ?? captured ?? validateEntry({})))

/** Whether another password can go into it: one that was typed there may be in use, too. */
export const takesPassword = ({ item, form }: OpenEditor): boolean =>
  form.type === 'login' && form.password === (item?.entry.password ?? '')
