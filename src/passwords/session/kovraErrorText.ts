import type { Locale } from '#app/i18n/defineDictionary.ts'

import { saidOf, saidText } from './said.ts'

/** One sentence, in the person's language, for whatever the password manager threw. */
export const kovraErrorText = (error: unknown, locale?: Locale): string => saidText(saidOf(error), locale)
