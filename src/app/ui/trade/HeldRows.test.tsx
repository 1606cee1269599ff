/*
 * Checks that rows stay in place while a pointer may still press there, and that they go once it
 * is elsewhere. Each test redraws the same mounted `HeldRows` with one button per letter, so
 * `show('bc')` after 'abc' means that 'a' was closed. A mouse ends the hold by leaving, a touch
 * only by a later tap outside and some time after it.
 */
import { act, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import { HeldRows } from './HeldRows.tsx'

afterEach(() => void vi.useRealTimers())

function positions() {
  const { rerender } = render(null)
  const show = (coins: string) =>
    rerender(
      <HeldRows className="rows" none="none open">
        {[...coins].map((coin) => (
          <button key={coin} type="button">
            {coin}
          </button>
        ))}
      </HeldRows>,
    )
  show('abc')
  // The button's parent is its row and the row's parent is the box that carries the pointer
  // handlers.
  const list = screen.getByText('a').parentElement?.parentElement as HTMLElement
  // Brackets mark an inert row, one still drawn though its item is gone.
  const drawn = () =>
    [...list.children].map((row) => (row.hasAttribute('inert') ? `(${row.textContent})` : row.textContent))
  return { show, list, drawn }
}

test('what was closed keeps its place without its button, until the pointer has left', () => {
  const { show, list, drawn } = positions()
  fireEvent.pointerEnter(list, { pointerType: 'mouse' })
  show('bc')
  expect(drawn()).toEqual(['(a)', 'b', 'c'])
  // 'a' comes back last in the new order, yet takes its held first place and works again.
  show('bca')
  expect(drawn()).toEqual(['a', 'b', 'c'])
  show('')
  expect(drawn()).toEqual(['(a)', '(b)', '(c)'])
  fireEvent.pointerLeave(list, { pointerType: 'mouse' })
  expect(screen.getByText('none open')).toBeTruthy()
})

test('after a tap it waits for a tap elsewhere', () => {
  vi.useFakeTimers()
  const { show, list, drawn } = positions()
  // A touch pointer leaves as soon as the finger lifts, so this leave must not end the hold as a
  // mouse's does.
  const tap = () => {
    fireEvent.pointerEnter(list, { pointerType: 'touch' })
    fireEvent.pointerDown(list)
    fireEvent.pointerLeave(list, { pointerType: 'touch' })
  }
  const wait = () => act(() => void vi.advanceTimersByTime(5000))
  tap()
  wait()
  show('bc')
  // A quick one is over before anything is drawn again.
  act(tap)
  wait()
  expect(drawn()).toEqual(['(a)', 'b', 'c'])
  // The tap outside doesn't release at once; the row goes only after the wait that follows.
  fireEvent.pointerDown(document.body)
  expect(drawn()).toEqual(['(a)', 'b', 'c'])
  wait()
  expect(drawn()).toEqual(['b', 'c'])
})
