import { expect, test } from 'vitest'

import { validateEntry } from '#passwords/core/records/entry.ts'

import { entryOfForm, formFault, formOf } from './entryForm.ts'
import { keptEditor, openEditor } from './openEditor.ts'

test('the form trims names and lists, and never a secret', () => {
  const entry = entryOfForm({
    ...formOf(validateEntry({})),
    title: ' Bank ',
    password: ' p ',
    notes: ' n\n',
    urls: 'a.example, http://b.example\n\n androidapp://c.d\nhost:8080,map.example/@52.1,13.4,https://e.example',
    tags: 'one, ,two,one',
    fields: [
      { name: ' ', value: '', secret: true },
      { name: ' PIN ', value: ' 1 ', secret: true },
    ],
  })
  expect(entry).toMatchObject({
    title: 'Bank',
    password: ' p ',
    notes: ' n\n',
    urls: [
      'https://a.example',
      'http://b.example',
      'androidapp://c.d',
      'https://host:8080',
      'https://map.example/@52.1,13.4',
      'https://e.example',
    ],
    tags: ['one', 'two'],
    fields: [{ name: 'PIN', value: ' 1 ', secret: true }],
  })
  expect(entryOfForm(formOf(entry))).toEqual(entry)
})

test('an unreadable code secret keeps nothing else from being edited', () => {
  const before = validateEntry({ title: 'Bank', totp: 'not a secret' })
  const form = { ...formOf(before), notes: 'n' }
  expect(formFault(form, before)).toBeUndefined()
  expect(formFault({ ...form, totp: 'nor this' }, before)).toBe('badCode')
})

test('a kept item that cannot be read is none', () => {
  const editor = openEditor({}, '')
  const kept = [JSON.stringify(editor), '{"form":{"title":"a"}}', 'null', '{', undefined].map(keptEditor)
  expect(kept).toEqual([editor, undefined, undefined, undefined, undefined])
})
