// What went wrong, as the vault's state and the profile hold it: a key of the dictionary, so that it can be said in any
// language. Words of outsiders stay as they are.

import { type Locale, translate, useLocaleStore } from '#app/i18n/defineDictionary.ts'
import { passwords } from '#config/deployment/passwords.ts'
import { asRecord } from '#lib/asValue.ts'
import { KovraFault, type Said } from '#passwords/core/KovraFault.ts'
import { SlotScanLimit } from '#passwords/core/slots/scanBucket.ts'

import { asSentence } from './asSentence.ts'
import { PasskeyUnavailableError, RelayError } from './errors.ts'
import { SESSION_TEXTS } from './texts.ts'

/**
 * In characters, with the closing dots included.
 */
const MAX_WORDS = 300

/** What WebAuthn throws. */
const BY_NAME = new Map<string, Said>([
  ['NotAllowedError', { code: 'passkeyClosed' }],
  ['InvalidStateError', { code: 'passkeyKnown' }],
  ['SecurityError', { code: 'passkeyAddress', slots: { words: passwords.webAddress } }],
  ['AbortError', { code: 'cancelled' }],
])

/**
 * The order matters: the app's own error classes come first, so a relay's refusal that mentions a
 * network isn't taken for being offline. Names come next, and the text of a message is searched
 * last.
 */
export function saidOf(error: unknown): Said {
  if (error instanceof KovraFault) return { code: error.code, slots: error.slots }
  if (error instanceof PasskeyUnavailableError) return words(error.message)
  if (error instanceof RelayError) return relaySaid(error)
  if (error instanceof SlotScanLimit) return { code: 'flooded' }
  const named = error instanceof Error ? BY_NAME.get(error.name) : undefined
  if (named) return named
  // Anything thrown that is neither an error nor a string has no words and ends as `unknown`.
  const message = error instanceof Error ? error.message : typeof error === 'string' ? error : ''
  // Of browsers and libraries, which give no codes.
  if (/fetch|network|HTTP request failed|took too long to respond/i.test(message)) return { code: 'offline' }
  return message.trim() ? words(asSentence(cut(message))) : { code: 'unknown' }
}

/**
 * Status 0 means that no answer came. A 429 has a text of its own, whatever reason the relay gave;
 * other refusals pass on the reason, or just the status if there is none.
 */
function relaySaid({ status, reason }: RelayError): Said {
  if (status === 0) return { code: 'relayOffline' }
  if (status === 429) return { code: 'relayLimit' }
  if (!reason) return { code: 'relayStatus', slots: { count: status } }
  return { code: 'relayRefused', slots: { words: cut(reason).replace(/\.$/, '') } }
}

const words = (text: string): Said => ({ code: 'words', slots: { words: text } })

/**
 * A text of 301 characters keeps its first 297 and gets three dots, 300 in all.
 */
const cut = (text: string) => (text.length > MAX_WORDS ? `${text.slice(0, MAX_WORDS - 3)}...` : text)

export function saidText(
  { code, slots = {} }: Said,
  locale: Locale = useLocaleStore.getState().locale,
): string {
  // A slot can hold another `Said`. It is put into words first, in the same locale, so that one
  // sentence never mixes two languages.
  const values = Object.entries(slots).map(([slot, value]) => [
    slot,
    typeof value === 'object' ? saidText(value, locale) : value,
  ])
  return translate(SESSION_TEXTS, locale, code, Object.fromEntries(values))
}

/** As it was stored. */
export function readSaid(stored: unknown): Said | null {
  const { code, slots } = asRecord(stored)
  if (typeof code !== 'string') return null
  // Reads nested values by the same rules. A slot that is no string, number or readable `Said` is
  // dropped, and the rest of the message stays.
  const values = Object.entries(asRecord(slots)).flatMap(([slot, value]) => {
    const read = typeof value === 'string' || typeof value === 'number' ? value : readSaid(value)
    return read === null ? [] : [[slot, read] as const]
  })
  return { code, slots: Object.fromEntries(values) }
}
