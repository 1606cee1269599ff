import { fireEvent, screen } from '@testing-library/react'
import { expect, test } from 'vitest'

import { renderInSection } from '#social/testing/renderInSection.tsx'

import { Composer } from './Composer.tsx'

test('a file that can’t be cleaned waits for the person’s word, and a draft outlives its screen', async () => {
  const { unmount } = renderInSection(<Composer onPosted={() => undefined} />)
  const picker = document.querySelector('input[type=file]') as HTMLInputElement
  const broken = new File(['no picture'], 'home.avif', { type: 'image/avif' })
  fireEvent.change(picker, { target: { files: [broken] } })
  await screen.findByText(/^This file may name the place/)
  // Without a text and without the file there is nothing to post, so nothing to pay.
  expect(screen.queryByText('—')).toBeNull()
  fireEvent.click(screen.getByRole('button', { name: 'Use the original' }))
  screen.getByText('10 B, as you picked it')
  screen.getByText('—')

  fireEvent.change(screen.getByRole('textbox'), { target: { value: 'Home' } })
  unmount()
  renderInSection(<Composer onPosted={() => undefined} />)
  expect(screen.getByRole<HTMLTextAreaElement>('textbox').value).toBe('Home')
  fireEvent.click(screen.getByRole('button', { name: 'Remove home.avif' }))
  expect(screen.queryByText('home.avif')).toBeNull()
})
