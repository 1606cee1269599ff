import { plainLetters } from './lookalike.ts'

/** By itself, also letter by letter. */
const ALONE = new RegExp(`(?<!\\p{L})${[...'zelvar'].join('[^\\p{L}\\p{N}]*')}(?!\\p{L})`, 'u')
/** In one word with others: "myzelvarwallet", and not "hazelvargas", who is somebody's friend. */
const JOINED = /(?<!\p{L})ze[li]var|zelvar(?!(?:gas?|ghese|go|dy|ma|ela|ner|ney|ley)(?!\p{L}))/u

/** Whether a text from outside carries the wallet's own name, also in letters that look like its own. */
export function speaksAsUs(text: string): boolean {
  // Within a word, a capital I reads as an l.
  const plain = plainLetters(text.replace(/\p{Cf}/gu, '').replace(/(?<=\p{L})I/gu, 'l'))
  return ALONE.test(plain) || JOINED.test(plain)
}

/**
 * A name or a note that somebody outside has written, as it may be shown: nothing where it would speak for the wallet.
 * Their address or domain stands instead.
 */
export const outsideWords = (text: string): string => (speaksAsUs(text) ? '' : text)
