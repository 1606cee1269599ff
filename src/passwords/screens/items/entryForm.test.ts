import { expect, test } from 'vitest'

import { validateEntry } from '#passwords/core/records/entry.ts'

import { entryOfForm, formOf } from './entryForm.ts'

test('the form trims names and lists, and never a secret', () => {
  const entry = entryOfForm({
    ...formOf(validateEntry({})),
    title: ' Bank ',
    password: ' p ',
    notes: ' n\n',
    urls: 'a.example, http://b.example\n\n androidapp://c.d\nhost:8080',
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
    urls: ['https://a.example', 'http://b.example', 'androidapp://c.d', 'https://host:8080'],
    tags: ['one', 'two'],
    fields: [{ name: 'PIN', value: ' 1 ', secret: true }],
  })
  expect(entryOfForm(formOf(entry))).toEqual(entry)
})
