import { act, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'

import { PlanReview } from './PlanReview.tsx'
import type { SequenceState } from './useLoopSequence.ts'

test('a close far below the market’s price takes a tick, for each plan its own', async () => {
  const shown = (plan: object, priceGapBps: number) => (
    <PlanReview
      state={{ plan, action: {}, cancel: () => {}, confirm: () => {} } as unknown as SequenceState<object>}
      notes={[]}
      priceGapBps={priceGapBps}
    >
      {null}
    </PlanReview>
  )
  const isHeld = () => screen.getByRole('button', { name: 'Confirm' }).hasAttribute('disabled')
  const first = {}
  const { rerender } = render(shown(first, 200))
  await waitFor(() => expect(isHeld()).toBe(false))
  screen.getByText(/pays 2.00% less/)

  rerender(shown(first, 3_000))
  expect(isHeld()).toBe(true)
  act(() => void fireEvent.click(screen.getByRole('checkbox')))
  await waitFor(() => expect(isHeld()).toBe(false))
  rerender(shown({}, 3_000))
  expect(isHeld()).toBe(true)
})
