import { cleanTokenText } from '#lib/format/cleanTokenText.ts'

/** Too short for a sentence that asks people to visit a site. */
export const cleanSymbol = (symbol: string): string => cleanTokenText(symbol, 12)
