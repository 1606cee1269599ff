import { fireEvent, screen } from '@testing-library/react'
import { expect, test } from 'vitest'

import type { InscribedPost } from '#social/inscription/InscribedPost.ts'
import { renderInSection } from '#social/testing/renderInSection.tsx'

import { OpenEditionSheet } from './OpenEditionSheet.tsx'

const nothing = () => undefined
const item = { id: '0x1', inscription: { root: '0x2' }, media: [] } as unknown as InscribedPost

test('copies are free only without a price, not with one that has a slip', () => {
  renderInSection(<OpenEditionSheet item={item} onClose={nothing} />)
  const offers = (price: string) => {
    fireEvent.change(screen.getByLabelText(/^Price of one/), { target: { value: price } })
    const isOffered = !screen.getByRole<HTMLButtonElement>('button', { name: 'Open the edition' }).disabled
    return [isOffered, screen.queryByText(/, Free\.$/) !== null]
  }
  expect(offers('1o0')).toEqual([false, false])
  expect(offers('100')).toEqual([true, false])
  expect(offers('')).toEqual([true, true])
})
