/*
 * Exercises `NoticeStack` through the DOM it reads: which notice gives the line its words, how the
 * others are counted, and when a new line replaces the old. The first test waits in real time, the
 * second moves fake timers past the delay before a line is drawn.
 */
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, expect, test, vi } from 'vitest'

import { NoticeStack } from './NoticeStack.tsx'

afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

/** Notices that decide by themselves whether they are there. */
function Page() {
  // With these two there are four notices, as the empty `div` has no text and isn't counted: one
  // is named, three are "more".
  const [insights, setInsights] = useState(['idle', 'dust'])
  return (
    <NoticeStack accountId="a">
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
  // The line appears only after 800 ms, so the wait gets more room than the default second.
  fireEvent.click(await screen.findByRole('button', { name: 'No backup 3 more notices' }, { timeout: 5000 }))
  expect(folded()).toBe(false)
  fireEvent.click(screen.getByText('idle'))
  fireEvent.click(screen.getByText('dust'))
  fireEvent.click(screen.getByRole('button', { name: 'Show fewer' }))
  await screen.findByRole('button', { name: 'No backup 1 more notice' })
})

test('the line is decided before it is drawn, and whoever comes back finds it as it was', async () => {
  const line = () => document.querySelector('.z-notice__text')?.textContent
  // An account of its own, because remembered lines outlive a single test.
  const stack = (...names: string[]) => (
    <NoticeStack accountId="b">
      {names.map((name) => (
        <p key={name} data-notice={name} data-notice-tone={name === 'No backup' ? 'bad' : 'info'}>
          {name}
        </p>
      ))}
    </NoticeStack>
  )
  vi.useFakeTimers()
  const pass = () => act(() => vi.advanceTimersByTimeAsync(1000))
  const first = render(stack('Idle'))
  expect(line()).toBeUndefined()
  first.rerender(stack('Idle', 'No backup'))
  // Lets the mutation observer report the added notice before the clock moves on.
  await act(async () => {})
  await pass()
  expect(line()).toBe('No backup')
  first.unmount()
  render(stack('Idle'))
  // Remembered from before the unmount, though only "Idle" is there now; the next pass corrects
  // it.
  expect(line()).toBe('No backup')
  await pass()
  expect(line()).toBe('Idle')
})
