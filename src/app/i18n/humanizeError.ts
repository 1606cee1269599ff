// Whatever was thrown becomes one short sentence in the person's language.

import { ServiceRefusal } from '#lib/ServiceRefusal.ts'
import { isUserError } from '#lib/UserError.ts'

import { errorT } from './errorDictionary.ts'
import { type ErrorContext, OFFLINE_RULE, ruleFor } from './errorRules.ts'
import { errorTexts } from './errorTexts.ts'
import { firstErrorLine } from './firstErrorLine.ts'
import { isLure } from './isLure.ts'
import { isTechnicalNoise } from './isTechnicalNoise.ts'
import { keyringText } from './keyringTexts.ts'
import { mentionsMayLand, withMayLandNote } from './mayLand.ts'

export interface HumanizeOptions {
  readonly fallback?: string | undefined
  readonly gas?: string | undefined
}

/** Never throws. Only a `UserError` comes back as it was written: any other text may be a stranger's. */
export function humanizeError(error: unknown, options: string | HumanizeOptions = {}): string {
  const { fallback, gas } = typeof options === 'string' ? { fallback: options, gas: undefined } : options
  if (error === undefined || error === null || error === '') return fallback ?? errorT('generic')
  if (isUserError(error)) return keyringText(error) ?? error.message

  const { first, all } = errorTexts(error)
  const sentence = sentenceByRule(all, { gas }) ?? quotedRefusal(error) ?? fallback ?? errorT('generic')
  const shown = saysMayLand(all) && !mentionsMayLand(sentence) ? withMayLandNote(sentence) : sentence
  logOnce(first, shown, error)
  return shown
}

function sentenceByRule(texts: string, context: ErrorContext): string | undefined {
  const { pattern, say } = ruleFor(texts) ?? {}
  const match = pattern?.exec(texts)
  if (!match || !say) return undefined
  if (typeof say === 'function') return say(match, context)
  return errorT(say === OFFLINE_RULE ? (isOffline() ? 'youreOffline' : 'cantReach') : say)
}

/** A service's reason in quotes, unless it leads somewhere else or is meant for a log. */
function quotedRefusal(error: unknown): string | undefined {
  if (!(error instanceof ServiceRefusal)) return undefined
  // It can neither end the quote early nor reverse it.
  const reason = firstErrorLine(error.message).replace(/[\p{Cf}"“”「」]/gu, '')
  if (reason === '' || isTechnicalNoise(error.message) || isLure(reason)) return undefined
  return errorT('serviceSays', { service: error.service, reason })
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
