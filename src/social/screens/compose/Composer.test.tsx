/*
 * Checks what the composer keeps and what it lets go. One test follows a file that can't be
 * cleaned and a draft that is still there after unmounting. The other follows text through a lock,
 * where it has to come back from its sealed copy in session storage, unless it was deleted or its
 * upload had already begun.
 */
import 'fake-indexeddb/auto'

import { cleanup, fireEvent, screen, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'

import { sessionHooks } from '#app/session/sessionHooks.ts'
import { socialKeys } from '#config/storageKeys/social.ts'
import { encodePost } from '#core/social/post/postBlob.ts'
import { chunkPost, planChunks } from '#social/inscription/chunks.ts'
import { ZERO_REF } from '#social/inscription/inscriptionContract.ts'
import { forgetUnfinished, keepUnfinished } from '#social/inscription/unfinishedPosts.ts'
import { renderInSection } from '#social/testing/renderInSection.tsx'

import { Composer } from './Composer.tsx'

test('a file that can’t be cleaned waits for the person’s word, and a draft outlives its screen', async () => {
  const { unmount } = renderInSection(<Composer onPosted={() => undefined} />)
  const picker = document.querySelector('input[type=file]') as HTMLInputElement
  const broken = new File(['no picture'], 'home.avif', { type: 'image/avif' })
  // The content is no real picture, so preparing it fails and the composer has to ask.
  fireEvent.change(picker, { target: { files: [broken] } })
  await screen.findByText(/^This file may name the place/)
  // Without a text and without the file there is nothing to post, so nothing to pay.
  expect(screen.queryByText('—')).toBeNull()
  fireEvent.click(screen.getByRole('button', { name: 'Use the original' }))
  // The file's content, "no picture", is 10 characters and so 10 bytes. The dash then stands for a
  // cost that is not known, and it shows up because there is now something to post.
  screen.getByText('10 B, as you picked it')
  screen.getByText('—')

  fireEvent.change(screen.getByRole('textbox'), { target: { value: 'Home' } })
  unmount()
  renderInSection(<Composer onPosted={() => undefined} />)
  // No lock came between the two mounts, so the text is taken from the drafts held in memory.
  expect(screen.getByRole<HTMLTextAreaElement>('textbox').value).toBe('Home')
  fireEvent.click(screen.getByRole('button', { name: 'Remove home.avif' }))
  expect(screen.queryByText('home.avif')).toBeNull()
})

test('words that nobody has posted outlive a lock, and deleted ones don’t come back', async () => {
  const field = () => screen.getByRole<HTMLTextAreaElement>('textbox')
  const write = (value: string) => fireEvent.change(field(), { target: { value } })
  const stored = () => sessionStorage.getItem(socialKeys.drafts)
  // Unmounts first, then runs the lock hooks, which drop the drafts in memory. The new composer
  // therefore has nothing but the sealed text to start from.
  const lockAndReturn = async () => {
    cleanup()
    await sessionHooks.lock.run(0)
    renderInSection(<Composer onPosted={() => undefined} />)
  }
  renderInSection(<Composer onPosted={() => undefined} />)
  write('A long thought')
  await waitFor(() => expect(stored()).toBeTruthy())
  // The stored value must not show the words in the clear.
  expect(stored()).not.toContain('thought')
  await lockAndReturn()
  await waitFor(() => expect(field().value).toBe('A long thought'))

  // Had its upload begun, they would be posted twice: alone, and with its files.
  const blob = encodePost({ text: 'A long thought', createdAt: 1_800_000_000 })
  const id = `0x${'1d'.repeat(32)}` as const
  const place = { id, accountId: 'hd:w1:0', persona: 0, author: id, kind: 0, ref: ZERO_REF }
  // Keeps an unfinished post with the same text, account and empty ref as the draft, which is how
  // the draft is recognised as already begun.
  await keepUnfinished(place, planChunks(chunkPost(blob)), blob)
  await lockAndReturn()
  await waitFor(() => expect(stored()).toBeNull())
  expect(field().value).toBe('')
  // Taken away again, so that the last part of the test deals with drafts alone.
  await forgetUnfinished(id)

  write('Another one')
  await waitFor(() => expect(stored()).toBeTruthy())
  // With its last text gone the whole entry is removed from storage, rather than an empty record
  // being sealed.
  write('')
  await waitFor(() => expect(stored()).toBeNull())
  await lockAndReturn()
  expect(field().value).toBe('')
})
