/*
 * Turns one recipe into a value and into a grade of strength. Both functions branch on the mode,
 * so the fields of the other mode are ignored but stay in the recipe.
 */
import { randomBytes } from '@noble/hashes/utils.js'

import { attempt } from '#lib/attempt.ts'
import {
  type GeneratorOptions,
  BITS_PER_WORD,
  GENERATOR_DEFAULTS,
  generatePassphrase,
  generatePassword,
  passwordBits,
} from '#passwords/core/tools/generatePassword.ts'

export interface Recipe extends GeneratorOptions {
  mode: 'password' | 'passphrase'
  words: number
  separator: string
}

export const FIRST_RECIPE: Recipe = { ...GENERATOR_DEFAULTS, mode: 'password', words: 6, separator: '-' }

/** Empty when no kind of character is chosen. */
export const makeValue = (recipe: Recipe): string =>
  recipe.mode === 'passphrase'
    ? generatePassphrase(recipe.words, recipe.separator, randomBytes)
    : (attempt(() => generatePassword(recipe, randomBytes)) ?? '')

/**
 * The limits are inclusive: 50 bits is fair, 70 strong and 100 very strong. At 11 bits a word, six
 * words give 66 and stay fair, while seven give 77.
 */
export function strengthOf(recipe: Recipe) {
  const bits = recipe.mode === 'passphrase' ? recipe.words * BITS_PER_WORD : passwordBits(recipe)
  if (bits >= 70) return { bits, grade: bits >= 100 ? 'veryStrong' : 'strong', tone: 'good' } as const
  return bits >= 50
    ? ({ bits, grade: 'fair', tone: 'wait' } as const)
    : ({ bits, grade: 'weak', tone: 'bad' } as const)
}
