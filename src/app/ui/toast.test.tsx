/*
 * Drives toasts through a mounted `Toaster` and fake timers, reading back the rows that its status
 * region shows. The list, the waiting toasts and the count of holds live in the module behind
 * `toast`, so they outlast a test: each one has to end its own holds, and the cleanup drains what
 * is left.
 */
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import { holdToasts, toast } from './toast.ts'
import { Toaster } from './Toaster.tsx'

beforeEach(() => void vi.useFakeTimers())
// Pending timers run before real ones return; otherwise their toasts would stay in the shared list
// and show up in the next test.
afterEach(() => {
  act(() => void vi.runAllTimers())
  vi.useRealTimers()
  cleanup()
})

const shown = () => [...screen.getByRole('status').children].map((row) => row.textContent)
const after = (ms: number) => act(() => void vi.advanceTimersByTime(ms))

test('three toasts at most, each for its own time', () => {
  render(<Toaster />)
  act(() => {
    toast('oldest', 'info', 1000)
    toast('long', 'alert', 8000)
    toast('same')
    toast('same', 'positive')
  })
  expect(shown()).toEqual(['long', 'same', 'same'])
  // The timer of 'oldest' fires here, but the fourth toast already pushed it out, so its id
  // matches nothing.
  after(1000)
  expect(shown()).toEqual(['long', 'same', 'same'])
  // 1000 + 1600 reaches the default 2600 ms of both 'same' toasts, which keep separate ids despite
  // equal text.
  after(1600)
  expect(shown()).toEqual(['long'])
  after(5400)
  expect(shown()).toEqual([])
})

test('what is said during a review waits for its end, and then has its whole time', () => {
  render(<Toaster />)
  const [release, other] = [holdToasts(), holdToasts()]
  act(() => toast('arrived', 'positive', 1000))
  // Five times the toast's own 1000 ms: had its timer started at the call, it would be over before
  // the holds end.
  after(5000)
  act(release)
  expect(shown()).toEqual([])
  act(other)
  expect(shown()).toEqual(['arrived'])
  after(1000)
  expect(shown()).toEqual([])
})

test('one that stays for long can be sent away without following it', () => {
  render(<Toaster />)
  const run = vi.fn<() => void>()
  act(() => {
    toast('read at once', 'info', 3000)
    toast('rule hit', 'alert', 60_000, { label: 'Open', run })
  })
  // Finds exactly one button because 3000 ms is under the lingering limit of 5000 and 60,000 is
  // over it.
  fireEvent.click(screen.getByRole('button', { name: 'Hide this notice' }))
  expect(shown()).toEqual(['read at once'])
  expect(run).not.toHaveBeenCalled()
  after(3000)
  expect(shown()).toEqual([])
})
