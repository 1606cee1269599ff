/*
 * Tests that secret words are drawn on a canvas and stay out of the page's markup. Every canvas
 * gets the same fake pen, which notes each drawn text in `drawn`; the tests compare that list with
 * what the document contains. The line breaking is tested by itself with the same measure of ten
 * pixels a letter.
 */
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import { RecoveryPhraseGrid } from './RecoveryPhraseGrid.tsx'
import { SecretInput } from './SecretInput.tsx'
import { wrapSecretLines, type SecretWrap } from './wrapSecretLines.ts'

/** Every letter is ten pixels wide. */
const measureText = (text: string) => ({ width: text.length * 10 }) as TextMetrics
let drawn: string[] = []

beforeEach(() => {
  drawn = []
  // Clearing does nothing here, so each redraw adds to `drawn`. That is why a later test looks at
  // the last entry only.
  const pen = { measureText, scale() {}, clearRect() {}, fillText: (text: string) => void drawn.push(text) }
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(pen as never)
})
// Components are removed while the fake pen is still in place, then the real `getContext` returns.
afterEach(() => {
  cleanup()
  vi.restoreAllMocks()
})

test('a phrase is drawn word by word, and the page has only its numbers', () => {
  render(<RecoveryPhraseGrid words={['orbit', 'velvet', 'harbor']} />)
  expect(drawn).toEqual(['orbit', 'velvet', 'harbor'])
  // The numbers 1, 2 and 3 of the three words, run together.
  expect(document.body.textContent).toBe('123')
  expect(document.body.innerHTML).not.toMatch(/orbit|velvet|harbor/)
  expect(screen.getByRole('img', { name: 'Word 2, hidden' })).toBeTruthy()
})

test('what is typed stays covered, and “Show” draws it', () => {
  render(<Typing />)
  const field = screen.getByLabelText<HTMLInputElement>('Phrase')
  fireEvent.change(field, { target: { value: ' orbit velvet ' } })
  expect(drawn).toEqual([])
  fireEvent.click(screen.getByRole('button', { name: 'Show' }))
  // The typed spaces at both ends aren't drawn. The field remains a password field even now: only
  // the canvas shows the words.
  expect(drawn.at(-1)).toBe('orbit velvet')
  expect(field.type).toBe('password')
  expect(document.body.textContent).not.toContain('orbit')
  fireEvent.click(screen.getByRole('button', { name: 'Hide' }))
  expect(screen.queryByRole('img')).toBeNull()
})

test('a phrase pasted as a list keeps its words apart', () => {
  render(<Typing />)
  const field = screen.getByLabelText<HTMLInputElement>('Phrase')
  // A single-line field drops line breaks, which would leave “orbitvelvetharbor”. Each run of them
  // has to become one space, and the last one nothing.
  fireEvent.paste(field, { clipboardData: { getData: () => 'orbit\r\nvelvet\n\nharbor\n' } })
  expect(field.value).toBe('orbit velvet harbor')
})

/**
 * `SecretInput` gets its value from outside, so something has to keep what was typed and hand it
 * back.
 */
function Typing() {
  const [text, setText] = useState('')
  return <SecretInput label="Phrase" value={text} onChange={setText} />
}

// Five letters fit in 50 pixels, so “cde f” just fits. Breaking at words leaves a word that is too
// long whole on its own line; breaking anywhere cuts after five letters and drops a space at the
// cut. An empty text still gives one line.
test.each<[SecretWrap, string, string[]]>([
  ['none', 'one line whatever its length', ['one line whatever its length']],
  ['words', ' ab  cde f\ngh ', ['ab', 'cde f', 'gh']],
  ['words', 'a longerthanthat b', ['a', 'longerthanthat', 'b']],
  ['anywhere', 'abcdefgh', ['abcde', 'fgh']],
  ['anywhere', 'abcde fgh', ['abcde', 'fgh']],
  ['words', '', ['']],
])('lines of 50 pixels, breaking %s: %j', (wrap, text, lines) => {
  expect(wrapSecretLines({ measureText }, text, 50, wrap)).toEqual(lines)
})
