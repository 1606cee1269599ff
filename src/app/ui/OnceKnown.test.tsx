/*
 * Covers both ways `OnceKnown` reveals its children: the answer arrives, or the time limit runs
 * out.
 */
import { act, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import { OnceKnown } from './OnceKnown.tsx'

afterEach(() => void vi.useRealTimers())

const screenOf = (isKnown: boolean) => (
  <OnceKnown isKnown={isKnown}>
    <button>Close position</button>
  </OnceKnown>
)
/**
 * The children are mounted from the start; a query by role skips them while their wrapper has
 * `display: none`.
 */
const button = () => screen.queryByRole('button')

test('what first answers arrange can be pressed once they are there, and stays', () => {
  const { rerender } = render(screenOf(false))
  expect(button()).toBeNull()
  rerender(screenOf(true))
  expect(button()).toBeTruthy()
  // Losing the answer again must not hide what was shown.
  rerender(screenOf(false))
  expect(button()).toBeTruthy()
})

test('a service that doesn’t answer doesn’t hold up the rest', () => {
  vi.useFakeTimers()
  render(screenOf(false))
  act(() => void vi.advanceTimersByTime(3000))
  expect(button()).toBeTruthy()
})
