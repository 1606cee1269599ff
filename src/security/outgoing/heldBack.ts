// What must not leave the device in a text, whoever asks for it.

import { phraseWords } from '#keyring/core/phraseWords.ts'
import { speaksAsUs } from '#lib/format/speaksAsUs.ts'
import { UserError } from '#lib/UserError.ts'

import { outgoingT } from './texts.ts'

/** Twelve words in a row that are neither shorter nor longer than those of a phrase. */
const MAY_BE_ONE = /(?:(?:^| )[a-z]{3,8}(?= |$)){12}/

/** Loads the list of words only for a text that could be a phrase. */
export async function holdsPhrase(text: string): Promise<boolean> {
  if (!MAY_BE_ONE.test(phraseWords(text).join(' '))) return false
  const { holdsRecoveryPhrase } = await import('#keyring/core/recoveryPhrase.ts')
  return holdsRecoveryPhrase(text)
}

/** Everything that sends or publishes a text asks this first. */
export async function holdPhraseBack(text: string): Promise<void> {
  if (await holdsPhrase(text)) throw new UserError(outgoingT('phrase'), { code: 'phrase' })
}

/** For a public name: with the wallet's own in it, others would see an address instead. */
export function refuseOurName(text: string): void {
  if (speaksAsUs(text)) throw new UserError(outgoingT('ourName'))
}
