/*
 * Checks the generator by statistics over 2,000 passwords and by feeding it chosen random bytes.
 * The seeded source stands in for real randomness, and the tolerances leave room for ordinary
 * scatter. Refused options and the strength estimate are checked with exact values.
 */
import { expect, test } from 'vitest'

import { seededBytes } from '#core/mail/testing/testIdentity.ts'
import { groupBy } from '#lib/groupBy.ts'

import { generatePassphrase, generatePassword, passwordBits } from './generatePassword.ts'

const rng = seededBytes('generator')
const many = (options: Parameters<typeof generatePassword>[0]) =>
  Array.from({ length: 2000 }, () => generatePassword(options, rng))
/**
 * Digits stay on by default, which leaves a pool of ten characters.
 */
const DIGITS_ONLY = { lower: false, upper: false, symbols: false }

test('every password has each chosen set, at no fixed place, and no look-alikes on request', () => {
  const passwords = many({ length: 8, unambiguous: true })
  const lacking = passwords.filter(
    (one) => ![/^.{8}$/, /[a-z]/, /[A-Z]/, /\d/, /[\W_]/].every((rule) => rule.test(one)),
  )
  expect(lacking).toEqual([])
  expect(passwords.join('')).not.toMatch(/[0O1lI|]/)
  // Without the shuffle, place 0 would be a lowercase letter in all 2,000 passwords, and place 7
  // in about 595 (25 of the pool's 84 characters).
  const lowerAt = (place: number) => passwords.filter((one) => /[a-z]/.test(one.charAt(place))).length
  expect(Math.abs(lowerAt(0) - lowerAt(7))).toBeLessThan(100)
})

test('characters are equally likely: a draw that would favour the first ones is thrown away', () => {
  // 2,000 passwords of 20 digits make 40,000 draws, so about 4,000 of each digit.
  const counts = [...groupBy([...many({ length: 20, ...DIGITS_ONLY }).join('')], String).values()]
  expect(counts.map(({ length }) => Math.abs(length - 4000) < 200)).toEqual(Array(10).fill(true))
  // 0xffff is 65535, above the limit of 65530 for ten digits, so it is drawn again. A plain
  // remainder would have put a 5 in the result.
  const draws = [Uint8Array.of(0xff, 0xff)]
  expect(generatePassword({ length: 8, ...DIGITS_ONLY }, () => draws.pop() ?? new Uint8Array(2))).toBe(
    '00000000',
  )
})

test.each([
  [{ length: 7 }, 'length must be 8–128'],
  [{ length: 129 }, 'length must be 8–128'],
  [{ ...DIGITS_ONLY, digits: false }, 'pick at least one character set'],
])('%o is refused', (options, message) => {
  expect(() => generatePassword(options, rng)).toThrow(message)
})

test('a passphrase has its words, and the estimate follows the pool', () => {
  expect(generatePassphrase(6, '.', rng)).toMatch(/^([a-z]+\.){5}[a-z]+$/)
  // Without 0 and 1, eight digits remain: 3 bits each, times 10.
  expect(passwordBits({ length: 10, ...DIGITS_ONLY, unambiguous: true })).toBe(30)
})
