import { plainLetters } from './lookalike.ts'

/** By itself, also letter by letter. */
const ALONE = new RegExp(
  `(?<!\\p{L})${[...'zelvar'].map((letter) => `(?:${letter}[^\\p{L}\\p{N}]*)+`).join('')}(?!\\p{L})`,
  'u',
)
/** In one word with others: "myzelvarwallet", and not "hazelvargas", who is somebody's friend. */
const JOINED = /(?<!\p{L})ze[li]var|zelvar(?!(?:gas?|ghese|go|dy|ma|ela|ner|ney|ley)(?!\p{L}))/u

/** Whether a text from outside carries the wallet's own name, also in letters that look like its own. */
export function speaksAsUs(text: string): boolean {
  const letters = text
    .replace(/\p{Cf}/gu, '')
    // Within a word, a capital I reads as an l, and the sign of an address as an a.
    .replace(/(?<=\p{L})I/gu, 'l')
    .replace(/(?<=\p{L})@(?=\p{L})/gu, 'a')
  const plain = plainLetters(letters)
  // Nobody counts a letter that stands twice.
  return ALONE.test(plain) || JOINED.test(plain.replace(/(\p{L})\1+/gu, '$1'))
}

/**
 * A name or a note that somebody outside has written, as it may be shown: nothing where it would speak for the wallet.
 * Their address or domain stands instead.
 */
export const outsideWords = (text: string): string => (speaksAsUs(text) ? '' : text)
