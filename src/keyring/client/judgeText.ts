import { holdsPhrase, holdsPhraseWords, secretParts } from '#keyring/core/secretParts.ts'

import { keyring } from './keyring.ts'
import { type TextPlace, TOO_MANY_IN_SEARCH } from './opensWallet.ts'

/** What has the form of a secret in the last text and is none, so that writing on asks nothing. */
let harmless: readonly string[] = []

/** The part of `opensWallet` that knows the words of phrases. */
export function judgeText(
  text: string,
  { isSearch, earlier }: Required<TextPlace>,
): boolean | Promise<boolean> {
  if (isSearch && holdsPhraseWords(text, TOO_MANY_IN_SEARCH)) return true
  // What goes on in the next text stands at the end.
  const before = earlier.join('\n').slice(-600)
  const all = `${before}\n${text}`
  if (holdsPhrase(text) || (before && holdsPhrase(all) && !holdsPhrase(before))) return true
  const given = secretParts(before)
  const parts = [...secretParts(text), ...secretParts(all).filter((part) => !given.includes(part))]
  const unknown = parts.filter((part) => !harmless.includes(part))
  if (unknown.length === 0 || !keyring.isRunning()) return false
  const learn = (isOwn: boolean) => {
    if (!isOwn) harmless = parts
    return isOwn
  }
  // A locked wallet knows no secrets.
  return keyring.isOwnSecret(unknown).then(learn, () => false)
}
