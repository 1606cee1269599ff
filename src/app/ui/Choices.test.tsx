/*
 * Checks that a long row of `Choices` is a single stop for Tab that arrow keys move, and that a
 * row which shrinks gives each button its own stop back.
 */
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'

import { Choices } from './Choices.tsx'

afterEach(cleanup)

/**
 * One button per letter. `c` stays chosen throughout, so a stop that leaves it was moved by the
 * focus, not by a choice.
 */
const choices = (names: string) => (
  <Choices
    label="Letters"
    choices={[...names].map((id) => ({ id, text: id }))}
    chosen="c"
    onChoose={() => undefined}
  />
)
const stops = () =>
  screen
    .getAllByRole('button')
    .filter(({ tabIndex }) => tabIndex === 0)
    .map(({ textContent }) => textContent)
    .join('')

test('of many choices Tab stops at the chosen one, and few of them are all stops again', () => {
  // Eleven letters are one more than `FEW` allows; the six further down are below it.
  const { rerender } = render(choices('abcdefghijk'))
  expect(stops()).toBe('c')
  screen.getByText('c').focus()
  // The browser's own way back isn't taken from the keyboard.
  expect(fireEvent.keyDown(screen.getByText('c'), { key: 'ArrowLeft', altKey: true })).toBe(true)
  // `fireEvent` returns false once a handler has called `preventDefault`, so here the key was
  // taken.
  expect(fireEvent.keyDown(screen.getByText('c'), { key: 'ArrowLeft' })).toBe(false)
  expect(stops()).toBe('b')
  rerender(choices('abcdef'))
  expect(stops()).toBe('abcdef')
})
