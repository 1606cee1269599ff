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
  /** The password that came from the generator's page. */
  readonly copied?: string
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

/** What was copied from the generator is soon in use: it begins an item, unless the person is typing another one. */
export function withCopied(editor: OpenEditor | undefined, password: string): OpenEditor {
  const started = editor ?? openEditor({}, '')
  const isFree = holdsOnly(started, started.copied ?? '')
  return isFree ? { ...withPassword(started, password), copied: password } : started
}

/** It is kept like any other, but asks nothing of a person who needed the password elsewhere. */
export const isOnlyCopied = (editor: OpenEditor): boolean =>
  editor.copied !== undefined && holdsOnly(editor, editor.copied)

/** Whether it is a new item with this password and nothing else. */
export const holdsOnly = (editor: OpenEditor, password: string): boolean =>
  !editor.item &&
  !editor.captured &&
  editor.form.password === password &&
  !isChanged(withPassword(editor, ''))

const withPassword = (editor: OpenEditor, password: string): OpenEditor => ({
  ...editor,
  form: { ...editor.form, password },
})

/** As it was before a lock or a reload. Nothing where it can't be read: that must not keep Kovra from opening. */
export const keptEditor = (text: string | undefined): OpenEditor | undefined =>
  attempt(() => {
    const editor = JSON.parse(text ?? '') as OpenEditor
    return entryOfForm(editor.form) && editor
  })

const shown = (entry: Entry): Entry => entryOfForm(formOf(entry))
const shownBefore = ({ item }: OpenEditor) => (item ? shown(item.entry) : validateEntry({}))

/**
 * Whether a save that the lock has interrupted went through after all. `saved` is the item since, in all its versions, which
 * may also hold what another device has changed.
 */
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
