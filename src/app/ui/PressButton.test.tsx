/*
 * Checks a `BigButton` with a reason in `missing`, next to a second button in a `Footer`: where
 * the reason stands, and that a press does nothing until `missing` is `null`.
 */
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import { BigButton } from './BigButton.tsx'
import { Footer } from './Footer.tsx'

afterEach(cleanup)

test('a button that waits for something says so under itself, before any other way on', () => {
  const send = vi.fn<() => void>()
  const foot = (missing: string | null) => (
    <Footer>
      <BigButton missing={missing} onClick={send}>
        Send
      </BigButton>
      <BigButton variant="ghost">Save</BigButton>
    </Footer>
  )
  const { container, rerender } = render(foot('Enter an amount.'))
  const press = () => fireEvent.click(screen.getByRole('button', { name: 'Send' }))
  // Text content follows the order of the document, so the reason has to come between the two
  // buttons.
  expect(container.textContent).toBe('SendEnter an amount.Save')
  press()
  expect(send).not.toHaveBeenCalled()
  rerender(foot(null))
  press()
  expect(send).toHaveBeenCalledOnce()
})
