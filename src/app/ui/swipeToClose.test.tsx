/*
 * Plays touch sequences on small panels and a sheet, and checks which of them end in a press of
 * the closing control. Each test installs the document listeners and removes them afterwards, so
 * no gesture is handled twice.
 */
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test } from 'vitest'

import { installSwipeToClose } from './swipeToClose.ts'

let remove: () => void
beforeEach(() => {
  remove = installSwipeToClose()
})
afterEach(() => {
  remove()
  cleanup()
})

function pull(from: Element, steps: readonly [x: number, y: number][]) {
  const touches = ([clientX, clientY]: [number, number]) => ({ touches: [{ clientX, clientY }] })
  fireEvent.touchStart(from, touches([100, 50]))
  for (const step of steps) fireEvent.touchMove(from, touches(step))
  fireEvent.touchEnd(from, { touches: [] })
}

/**
 * From the start at 100, 50 the first step goes 30 down, enough to begin the drag. The second ends
 * 350 down, beyond any distance that finish asks for.
 */
const FAR = [
  [100, 80],
  [104, 400],
] as [number, number][]

// The step to 300, 120 is 200 sideways and 70 down, so the gesture is dropped there and the long
// pull after it counts for nothing.
test.each([
  ['a long pull down closes', 'title', FAR, 1],
  ['a short one does not', 'title', [[100, 90]], 0],
  ['nor does one to the side', 'title', [[300, 120], ...FAR], 0],
  ['nor one that begins in a field', 'field', FAR, 0],
] as const)('%s', (_, on, steps, closed) => {
  // “Close picture” adds 100, so a press of the wrong button can't pass for a close.
  let count = 0
  render(
    <div className="panel">
      <h1>title</h1>
      <input aria-label="field" />
      <button aria-label="Close picture" onClick={() => (count += 100)} />
      <button onClick={() => count++}>Close</button>
    </div>,
  )
  pull(on === 'field' ? screen.getByLabelText(on) : screen.getByText(on), steps as [number, number][])
  expect(count).toBe(closed)
})

test('a panel that can’t be closed now comes back to its place', () => {
  render(
    <div className="panel" data-testid="panel">
      <h1>title</h1>
      <button disabled>Close</button>
    </div>,
  )
  pull(screen.getByText('title'), FAR)
  // springBack sets this at once; the earlier inline style returns on a later timer.
  expect(screen.getByTestId('panel').style.transform).toBe('translate3d(0, 0, 0)')
})

test('a sheet gets the press that it would get beside it', () => {
  let presses = 0
  render(
    <div
      className="modal-scrim"
      data-dismiss="pointerdown"
      onPointerDown={(event) => {
        if (event.target === event.currentTarget) presses++
      }}
    >
      <div>
        <h1>title</h1>
      </div>
    </div>,
  )
  pull(screen.getByText('title'), FAR)
  expect(presses).toBe(1)
})
