import { englishWords } from '#keyring/core/phraseWords.ts'

import type { judgeText } from './judgeText.ts'
import { keyring } from './keyring.ts'

export interface TextPlace {
  /** What is typed is sent at each pause, so four words of any phrase are too many. */
  readonly isSearch?: boolean
  /** What its reader has already. Together with the text it may be enough. */
  readonly earlier?: readonly string[]
}

export const TOO_MANY_IN_SEARCH = 4
/** Nobody hands out a phrase over more texts than it has words. */
const TEXTS_JUDGED = 24
/** One letter less than the shortest key, and as long as an EVM address. */
const SHORT = 42

let judge: typeof judgeText | undefined

/**
 * Whether a text opens a wallet: a whole phrase, or what the key ring knows as a part of an own phrase or as an own key.
 * Nearly always the answer is there at once: the words of phrases are loaded for a text that could have some of them, and
 * the key ring is asked about what has the form of a secret.
 */
export function opensWallet(
  text: string,
  { isSearch = false, earlier = [] }: TextPlace = {},
): boolean | Promise<boolean> {
  const place = { isSearch, earlier: earlier.slice(-TEXTS_JUDGED) }
  const isShort = text.length <= SHORT
  // Most addresses, names and coins.
  if (isShort && earlier.length === 0 && /^[A-Za-z\d]*$/.test(text)) return false
  if (judge) return judge(text, place)
  const words = englishWords([...place.earlier, text].join('\n')).filter(
    ({ length }) => length > 2 && length < 9,
  )
  if (isShort && words.length < 2) return false
  const answer = import('./judgeText.ts').then(
    (loaded) => {
      judge = loaded.judgeText
      return judge(text, place)
    },
    () => false,
  )
  // Loaded ahead: by the time that there are enough words it is there.
  return isShort && words.length < TOO_MANY_IN_SEARCH ? false : answer
}

/** To be called ahead: the first answer after an unlock takes longest. */
export const getReadyToJudge = (): void => {
  if (keyring.isRunning()) keyring.isOwnSecret([]).catch(() => undefined)
}
