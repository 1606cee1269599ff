import { phraseWords } from '#keyring/core/phraseWords.ts'

import { keyring } from './keyring.ts'
import type { KeyringProxy } from './keyringOver.ts'

export interface TextPlace {
  /** What is typed is sent at each pause, so four words of any phrase are too many. */
  readonly isSearch?: boolean
  /** What its reader has already. Together with the text it may be enough. */
  readonly earlier?: readonly string[]
}

const TOO_MANY_IN_SEARCH = 4
/** Nobody hands out a phrase over more texts than it has words. */
const TEXTS_JUDGED = 24

type Forms = typeof import('#keyring/core/secretParts.ts')

/**
 * Says whether a text opens a wallet: a whole phrase, or what the key ring knows as a part of an own phrase or as an own
 * key. Nearly always the answer is there at once: the list of words is loaded for a text that could have some of them, and
 * the key ring is asked about what has the form of a secret.
 */
export function walletOpener(ring: Pick<KeyringProxy, 'isOwnSecret' | 'isRunning'>) {
  let forms: Forms | undefined
  /** What has the form of a secret in the last text and is none, so that writing on asks nothing. */
  let harmless: readonly string[] = []

  const load = async () => (forms = await import('#keyring/core/secretParts.ts'))

  const judge = (
    { holdsPhrase, holdsPhraseWords, secretParts }: Forms,
    text: string,
    { isSearch, earlier }: Required<TextPlace>,
  ): boolean | Promise<boolean> => {
    const before = earlier.join('\n')
    const all = `${before}\n${text}`
    if (isSearch && holdsPhraseWords(text, TOO_MANY_IN_SEARCH)) return true
    if (holdsPhrase(text) || (before && holdsPhrase(all) && !holdsPhrase(before))) return true
    const given = before ? secretParts(before) : []
    const added = before ? secretParts(all).filter((part) => !given.includes(part)) : []
    const parts = [...secretParts(text), ...added]
    const unknown = parts.filter((part) => !harmless.includes(part))
    if (unknown.length === 0 || !ring.isRunning()) return false
    const learn = (isOwn: boolean) => {
      if (!isOwn) harmless = parts
      return isOwn
    }
    // A locked wallet knows no secrets.
    return ring.isOwnSecret(unknown).then(learn, () => false)
  }

  return (text: string, { isSearch = false, earlier = [] }: TextPlace = {}): boolean | Promise<boolean> => {
    // Most addresses, names and coins.
    if (/^[A-Za-z\d]{0,42}$/.test(text.trim())) return false
    const place = { isSearch, earlier: earlier.slice(-TEXTS_JUDGED) }
    if (forms) return judge(forms, text, place)
    const words = phraseWords([...place.earlier, text].join('\n')).filter((word) => /^[a-z]{3,8}$/.test(word))
    const isShort = text.length <= 42
    if (words.length < 2 && isShort) return false
    const answer = load().then(
      (loaded) => judge(loaded, text, place),
      () => false,
    )
    // The list is there by the time that there are enough words.
    return words.length < TOO_MANY_IN_SEARCH && isShort ? false : answer
  }
}

/** To be asked ahead: the first answer after an unlock takes longest. */
export const getReadyToJudge = (): void => {
  if (keyring.isRunning()) keyring.isOwnSecret([]).catch(() => undefined)
}

export const opensWallet = walletOpener(keyring)
