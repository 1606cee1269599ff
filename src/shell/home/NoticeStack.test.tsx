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
      <p>backup</p>
      <div data-notice-group>
        {insights.map((name) => (
          <button key={name} onClick={() => setInsights(insights.filter((one) => one !== name))}>
            {name}
          </button>
        ))}
      </div>
      <p>passkey</p>
    </NoticeStack>
  )
}

const folded = () => [...document.querySelectorAll('[data-notice-folded]')].map((one) => one.textContent)

test('only the first notice shows, until somebody asks for the others', async () => {
  render(<Page />)
  expect(folded()).toEqual(['idle', 'dust', 'passkey'])
  fireEvent.click(screen.getByRole('button', { name: '3 more notices' }))
  expect(folded()).toEqual([])
  fireEvent.click(screen.getByText('idle'))
  fireEvent.click(screen.getByText('dust'))
  fireEvent.click(await screen.findByRole('button', { name: 'Show fewer' }))
  await screen.findByRole('button', { name: '1 more notice' })
  expect(folded()).toEqual(['passkey'])
})
