import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, expect, test } from 'vitest'

import { NoticeStack } from './NoticeStack.tsx'

afterEach(cleanup)

/** Notices that decide by themselves whether they are there. */
function Page() {
  const [insights, setInsights] = useState(['idle', 'dust'])
  return (
    <NoticeStack>
      <div />
      <p data-notice="Arrived" data-notice-tone="good">
        payment
      </p>
      <div data-notice-group>
        {insights.map((name) => (
          <button key={name} onClick={() => setInsights(insights.filter((one) => one !== name))}>
            {name}
          </button>
        ))}
      </div>
      <p data-notice="No backup" data-notice-tone="bad">
        backup
      </p>
    </NoticeStack>
  )
}

test('one line names the most pressing notice, counts the others, and unfolds them all', async () => {
  render(<Page />)
  const folded = () => document.querySelector('[data-notice-folded]') !== null
  expect(folded()).toBe(true)
  fireEvent.click(screen.getByRole('button', { name: 'No backup 3 more notices' }))
  expect(folded()).toBe(false)
  fireEvent.click(screen.getByText('idle'))
  fireEvent.click(screen.getByText('dust'))
  fireEvent.click(screen.getByRole('button', { name: 'Show fewer' }))
  await screen.findByRole('button', { name: 'No backup 1 more notice' })
})
