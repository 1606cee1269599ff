/*
 * Checks that the stop button of `LongJob` ignores a press right after it appears, yet obeys one
 * later.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'

import { CONFIRM_DELAY_MS } from './ConfirmButton.tsx'
import { LongJob } from './LongJob.tsx'

test('the second half of the double tap that started a job does not stop it', async () => {
  const stop = vi.fn<() => void>()
  render(<LongJob title="Searching" onCancel={stop} cancel="Stop" />)
  const press = () => fireEvent.click(screen.getByRole('button', { name: 'Stop' }))
  press()
  expect(stop).not.toHaveBeenCalled()
  // Each poll presses anew until one press counts, within twice the delay.
  await vi.waitFor(() => (press(), expect(stop).toHaveBeenCalled()), 2 * CONFIRM_DELAY_MS)
})
