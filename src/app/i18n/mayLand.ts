import { errorT } from './errorDictionary.ts'

/** Adds to a sentence that the transaction may still go through. */
export function withMayLandNote(message: string): string {
  return errorT('withMayLand', { message, mayLand: errorT('mayLand') })
}

/** True when a sentence already says so. */
export function mentionsMayLand(text: string): boolean {
  return /may still go through/i.test(text) || text.includes(errorT('mayLand'))
}
