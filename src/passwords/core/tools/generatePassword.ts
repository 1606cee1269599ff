/*
 * Makes passwords and passphrases from a random source that the caller passes in, and estimates a
 * password's strength. Each random choice goes through `below`, which keeps it uniform. Generator
 * and estimate take their character sets from `chosenSets`, so they agree on the pool.
 */
import { wordlist } from '@scure/bip39/wordlists/english.js'

import type { RandomBytes } from '#core/mail/RandomBytes.ts'
import { fromBigEndian } from '#lib/bytes/bigEndian.ts'
import { isWhole } from '#passwords/core/formats.ts'

export const GENERATOR_DEFAULTS = {
  length: 20,
  lower: true,
  upper: true,
  digits: true,
  symbols: true,
  /** Leaves out the characters that look alike. */
  unambiguous: false,
}

export type GeneratorOptions = typeof GENERATOR_DEFAULTS

/** The list has 2,048 words. */
export const BITS_PER_WORD = 11

const SETS = [
  ['lower', 'abcdefghijklmnopqrstuvwxyz'],
  ['upper', 'ABCDEFGHIJKLMNOPQRSTUVWXYZ'],
  ['digits', '0123456789'],
  ['symbols', '!#$%&()*+,-./:;<=>?@[]^_{|}~'],
] as const
const LOOK_ALIKES = /[0O1lI|]/g

/** At least one character of every chosen set, at places that nobody can guess. */
export function generatePassword(options: Partial<GeneratorOptions>, rng: RandomBytes): string {
  const { length = GENERATOR_DEFAULTS.length } = options
  // The minimum of 8 also leaves room for one character from each of the four sets.
  if (!isWhole(length, 8, 128)) throw new Error('length must be 8–128')
  const sets = chosenSets(options)
  if (sets.length === 0) throw new Error('pick at least one character set')
  const pool = sets.join('')
  const pick = (set: string) => set.charAt(below(set.length, rng))
  // The first places take one character from each set, the rest from the whole pool. The shuffle
  // below then hides which places those were.
  const characters = Array.from({ length }, (_, at) => pick(sets[at] ?? pool))
  for (let last = length - 1; last > 0; last--) {
    // The bound is last + 1 so that a character may stay where it is; otherwise some orders could
    // never occur.
    const other = below(last + 1, rng)
    ;[characters[last], characters[other]] = [characters[other] ?? '', characters[last] ?? '']
  }
  return characters.join('')
}

export function generatePassphrase(words: number, separator: string, rng: RandomBytes): string {
  return Array.from({ length: words }, () => wordlist[below(wordlist.length, rng)]).join(separator)
}

export function passwordBits(options: Partial<GeneratorOptions>): number {
  const { length = GENERATOR_DEFAULTS.length } = options
  // All defaults give 90 characters: 20 × log2(90) is 129.8, so 129. With no set chosen, the 1
  // makes the result 0 instead of minus infinity.
  return Math.floor(length * Math.log2(Math.max(1, chosenSets(options).join('').length)))
}

function chosenSets(options: Partial<GeneratorOptions>): string[] {
  const chosen = { ...GENERATOR_DEFAULTS, ...options }
  return SETS.filter(([name]) => chosen[name]).map(([, set]) =>
    chosen.unambiguous ? set.replace(LOOK_ALIKES, '') : set,
  )
}

/** Rejection sampling: a plain remainder would favour the low numbers. */
function below(bound: number, rng: RandomBytes): number {
  // For a bound of 10 the limit is 65530, so each remainder has 6,553 draws. The bound must be
  // from 1 to 65536, or the loop never ends.
  const limit = 2 ** 16 - (2 ** 16 % bound)
  for (;;) {
    const drawn = Number(fromBigEndian(rng(2)))
    if (drawn < limit) return drawn % bound
  }
}
