import { cleanTokenText } from '#lib/format/cleanTokenText.ts'

import { isLure } from './isLure.ts'

/** A few words of an outside service, to be quoted in a sentence of ours. Empty when they try to lead somewhere else. */
export function serviceWords(text: string | undefined): string {
  const clean = cleanTokenText(text, 80).replace(/["“”「」]/g, '')
  return isLure(clean) ? '' : clean
}
