// Screens never show a raw error: whatever was thrown becomes one short sentence in the person's language.

import { errorT } from './errorDictionary.ts'
import { type ErrorContext, ERROR_RULES, OFFLINE_RULE } from './errorRules.ts'
import { errorTexts } from './errorTexts.ts'
import { firstErrorLine } from './firstErrorLine.ts'
import { isLure } from './isLure.ts'
import { isTechnicalNoise } from './isTechnicalNoise.ts'
import { keyringText } from './keyringTexts.ts'
import { mentionsMayLand, withMayLandNote } from './mayLand.ts'

export interface HumanizeOptions {
  /** Stands in for the general sentence when nothing better is known. */
  readonly fallback?: string | undefined
  /** The symbol of the coin that pays the network's fees, to name it when it runs short. */
  readonly gas?: string | undefined
}

/** Never throws. A sentence that was written for people comes back as it is. */
export function humanizeError(error: unknown, options: string | HumanizeOptions = {}): string {
  const { fallback, gas } = typeof options === 'string' ? { fallback: options, gas: undefined } : options
  if (error === undefined || error === null || error === '') return fallback ?? errorT('generic')

  const { name, first, all } = errorTexts(error)
  const line = firstErrorLine(first)
  const ofKeyring = keyringText(line)
  if (ofKeyring !== undefined) return ofKeyring
  const luring = isLure(line)
  if (isOwnSentence(line) && !luring) return line

  const noisy = isTechnicalNoise(first.replace(/^(?:Version|Docs): .*$/gm, '').trim())
  const haystack = noisy ? all : `${name}\n${first}`
  const known = sentenceByRule(haystack, noisy, { gas })
  if (known === undefined && line !== '' && !noisy && !luring) return line

  const sentence = known ?? fallback ?? headRetryText(line) ?? errorT('generic')
  const unsure = saysMayLand(haystack) && !mentionsMayLand(sentence)
  const shown = unsure ? withMayLandNote(sentence) : sentence
  if (shown !== line) logOnce(first, shown, error)
  return shown
}

/**
 * What ZELVAR itself refuses says exactly why, and what it knows of a half-finished job says where the money is. Some of
 * these sentences use words that a rule would take for a node's.
 */
function isOwnSentence(line: string): boolean {
  return /^(?:Refusing\b|Refused: |Step \d+ of \d+ reverted;|(?:The|Your last) operation (?:landed but )?reverted, so)/.test(
    line,
  )
}

function sentenceByRule(haystack: string, noisy: boolean, context: ErrorContext): string | undefined {
  for (const { pattern, say, soft } of ERROR_RULES) {
    const match = soft && !noisy ? null : pattern.exec(haystack)
    if (!match) continue
    if (typeof say === 'function') return say(match, context)
    return errorT(say === OFFLINE_RULE ? (isOffline() ? 'youreOffline' : 'cantReach') : say)
  }
  return undefined
}

/** Keeps what stands before the technical part: "Could not open the position: {…". */
function headRetryText(line: string): string | undefined {
  const head = firstErrorLine(line.split(/: | — | – /, 1)[0] ?? '')
  const worthKeeping =
    head !== line && head.split(/\s+/).length >= 3 && !isTechnicalNoise(head) && !isLure(head)
  return worthKeeping ? errorT('headRetry', { head: `${head.replace(/[.!]$/, '')}.` }) : undefined
}

function saysMayLand(text: string): boolean {
  return /may still (?:land|go through)|check the explorer before|could not check whether it went through/i.test(
    text,
  )
}

function isOffline(): boolean {
  return (globalThis.navigator as Navigator | undefined)?.onLine === false
}

const logged = new Set<string>()

function logOnce(raw: string, shown: string, error: unknown) {
  if (logged.has(raw)) return
  if (logged.size > 50) logged.clear()
  logged.add(raw)
  console.warn('[zelvar] error shown as:', shown, '\n', error)
}
