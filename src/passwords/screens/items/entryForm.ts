import { attempt } from '#lib/attempt.ts'
import type { Entry } from '#passwords/core/records/entry.ts'
import { parseOtpSetup } from '#passwords/core/tools/otp.ts'
import { splitAddresses } from '#passwords/core/tools/splitAddresses.ts'

/** An entry as the editor holds it: its two lists are texts. */
export type EntryForm = Omit<Entry, 'urls' | 'tags'> & { readonly urls: string; readonly tags: string }

const HAS_SCHEME = /^[a-z][a-z\d+.-]*:\/\//i

export const formOf = (entry: Entry): EntryForm => ({
  ...entry,
  urls: entry.urls.join('\n'),
  tags: entry.tags.join(', '),
})

/** A code secret that was unreadable `before` doesn't keep the rest from being edited. */
export function formFault({ title, totp }: EntryForm, before?: Entry): 'noName' | 'badCode' | undefined {
  if (!title.trim()) return 'noName'
  if (!totp.trim() || totp === before?.totp) return undefined
  return attempt(() => parseOtpSetup(totp)) ? undefined : 'badCode'
}

/** The password, the notes and the fields' values stay exactly as typed. */
export function entryOfForm(form: EntryForm): Entry {
  return {
    ...form,
    title: form.title.trim(),
    username: form.username.trim(),
    totp: form.totp.trim(),
    urls: splitAddresses(form.urls).map((url) => (HAS_SCHEME.test(url) ? url : `https://${url}`)),
    tags: [...new Set(tagsOf(form.tags))],
    fields: form.fields
      .map((field) => ({ ...field, name: field.name.trim() }))
      .filter(({ name, value }) => name || value),
  }
}

const tagsOf = (text: string) =>
  text
    .split(',')
    .map((tag) => tag.trim())
    .filter(Boolean)

/** The text key of what an entry's `password` is. */
export const secretLabel = (type: Entry['type']) =>
  type === 'card' ? 'cardNumber' : type === 'key' ? 'secret' : 'password'

export const itemKey = ({ folder, id }: { folder: string; id: string }): string => `${folder}:${id}`
