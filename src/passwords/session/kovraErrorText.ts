import { passwords } from '#config/deployment/passwords.ts'
import { SlotScanLimit } from '#passwords/core/slots/scanBucket.ts'

import { PasskeyUnavailableError, RecoveryPendingError, RelayError, UnlockCancelledError } from './errors.ts'

export const MAX_ERROR_TEXT = 300

/** What WebAuthn throws. */
const BY_NAME = new Map([
  ['NotAllowedError', "The passkey prompt was closed or timed out. Try again when you're ready."],
  ['InvalidStateError', 'This device already has that passkey. Pick another one, or use the one you have.'],
  [
    'SecurityError',
    `Passkeys don't work on this address. Open Kovra at ${passwords.webAddress} to use them.`,
  ],
  ['AbortError', 'That was cancelled.'],
])

/** One sentence for whatever the password manager threw. */
export function kovraErrorText(error: unknown): string {
  if (error instanceof RecoveryPendingError || error instanceof PasskeyUnavailableError) return error.message
  if (error instanceof RelayError) return relayText(error)
  if (error instanceof UnlockCancelledError) return asSentence(error.message || 'Unlock was cancelled.')
  if (error instanceof SlotScanLimit)
    return "Kovra stopped after checking a lot of sealed data that doesn't open with your keys (someone may be flooding that spot). Try again later or on another network."
  const named = error instanceof Error ? BY_NAME.get(error.name) : undefined
  if (named) return named
  const message = error instanceof Error ? error.message : typeof error === 'string' ? error : ''
  if (/fetch|network|HTTP request failed|took too long to respond/i.test(message))
    return "Couldn't reach the network. Check your connection and try again."
  return asSentence(cut(message))
}

/** A capital first, a full stop last. */
export function asSentence(message: string): string {
  const text = message.trim() || 'something went wrong'
  return text.charAt(0).toUpperCase() + text.slice(1) + (/[.!?。]$/.test(text) ? '' : '.')
}

function relayText({ status, message }: RelayError): string {
  if (status === 0) return "Couldn't reach the Kovra relay. Check your connection and try again."
  if (status === 429)
    return 'Sponsored saves have hit their limit for now. Try again later, or pay the network fee yourself.'
  return `The Kovra relay turned this save down: ${cut(message).replace(/\.$/, '')}.`
}

const cut = (text: string) =>
  text.length > MAX_ERROR_TEXT ? `${text.slice(0, MAX_ERROR_TEXT - 3)}...` : text
