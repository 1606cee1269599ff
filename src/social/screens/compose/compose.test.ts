/*
 * Checks the plain functions behind the composer without rendering anything: the estimate for
 * small, split and oversized posts, the choice of files that fit, and which file goes out for an
 * attachment.
 */
import { expect, test } from 'vitest'

import { type Attachment, fileOf, pickFiles } from './attachments.ts'
import { estimatePost } from './estimatePost.ts'

const MIB = 1024 * 1024

test.each([
  ['a few words', 0, { transactions: 1, tooLarge: false }],
  ['with a file of a megabyte', MIB, { transactions: 8, tooLarge: false }],
  ['with too much', 64 * MIB, { tooLarge: true }],
])('a post %s', (text, media, expected) => {
  expect(estimatePost(text, media, 10n)).toMatchObject(expected)
  // Without a fee there is no cost, whatever the size.
  expect(estimatePost(text, media, undefined).cost).toBeUndefined()
})

const file = (name: string, type: string, content = 'x') => new File([content], name, { type })

test('eight files fit; what a post can’t hold takes no room', () => {
  // Ten pictures follow two files that are refused. Eight fit, and the last two are neither taken
  // nor refused, as the loop stops once the post is full.
  const picked = [
    file('a.svg', 'image/svg+xml'),
    file('empty.mp3', 'audio/mpeg', ''),
    ...Array.from({ length: 10 }, (_, at) => file(`${at}.png`, 'image/png')),
  ]
  expect(pickFiles(picked, 0)).toMatchObject({ fit: { length: 8 }, refused: ['a.svg', 'empty.mp3'] })
  // With 7 attached there is one place left, which goes to the first picture.
  expect(pickFiles(picked, 7).fit.map(({ name }) => name)).toEqual(['0.png'])
})

test('a file that may name a place is posted only if the person asks for it', () => {
  // A note without a prepared file is how a failed cleaning looks.
  const failed: Attachment = { key: 1, picked: file('home.avif', 'image/avif'), note: 'why', asPicked: false }
  expect(fileOf(failed)).toBeUndefined()
  expect(fileOf({ ...failed, asPicked: true })?.name).toBe('home.avif')
})
