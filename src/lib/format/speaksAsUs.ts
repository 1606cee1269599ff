import { normalizeForLookalike } from './lookalike.ts'

/** Whether a text from outside carries the wallet's own name, also in letters that look like its own. */
export function speaksAsUs(text: string): boolean {
  // A capital I reads as an l.
  return /ze[li]var/.test(normalizeForLookalike(text.replace(/[^\p{L}\p{N}]/gu, '')))
}
