import { translate, useLocaleStore } from './defineDictionary.ts'
import { ERROR_TEXTS, type ErrorKey } from './errorDictionary.ts'
import { mentionsMayLand } from './mayLand.ts'

const UNSURE_KEYS: readonly ErrorKey[] = [
  'feeShort',
  'feeShortAny',
  'needMore',
  'amountPlusFee',
  'passkeyCancelled',
  'sentUnconfirmed',
  'expired',
  'nearShort',
  'dust',
  'feesChanged',
  'tooBig',
  'balanceShort',
  'failedOnChain',
  'busy',
  'serviceTrouble',
  'tooSlow',
  'cantReach',
]

/**
 * Guesses from an error's text whether a transaction may still have gone through, for flows that only have the text. It
 * errs on the side of "maybe"; what comes from a broadcast knows better.
 */
export function mightHaveLanded(text: string, broad = false): boolean {
  const words = broad
    ? /broadcast|confirm|network|timed out|fetch|offline|reach/i
    : /broadcast|confirm|network|timed out/i
  if (words.test(text) || mentionsMayLand(text)) return true
  const { locale } = useLocaleStore.getState()
  const keys = broad ? [...UNSURE_KEYS, 'youreOffline'] : UNSURE_KEYS
  return keys.some((key) => patternOf(translate(ERROR_TEXTS, locale, key)).test(text))
}

/** Finds a text of the dictionary whatever its placeholders were filled with. */
function patternOf(template: string): RegExp {
  return new RegExp(
    template
      .split(/\{\w+\}/)
      .map((piece) => piece.replace(/[.*+?^${}()|[\]\\]/g, '\\$&'))
      .join('[^]+?'),
  )
}
