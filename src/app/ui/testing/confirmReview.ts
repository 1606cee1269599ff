import { act, fireEvent, screen, waitFor } from '@testing-library/react'
import { expect, vi } from 'vitest'

import { CONFIRM_DELAY_MS } from '#app/ui/ConfirmButton.tsx'

/** Presses a review's button as a person who has read it would: once it takes presses. Works with either clock. */
export async function confirmReview(name: string | RegExp): Promise<void> {
  const button = () => screen.getByRole('button', { name })
  if (vi.isFakeTimers()) await act(() => vi.advanceTimersByTimeAsync(CONFIRM_DELAY_MS))
  else await waitFor(() => expect(button().getAttribute('aria-disabled')).toBeNull())
  await act(async () => void fireEvent.click(button()))
}
