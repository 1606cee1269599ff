// Routes and checks beneath the screens write fixed English texts, and records keep them. Here a known one becomes the
// person's language; anything else stays.

import { TRANSACTION_TEXTS, transactionT } from './transactionTexts.ts'

type English = (typeof TRANSACTION_TEXTS)['en']
type PlainKey = {
  [Key in keyof English]: English[Key] extends `${string}{${string}` ? never : Key
}[keyof English]

export function localizeLegLabel(label: string): string {
  const whole = translatedLabel(label)
  if (whole !== undefined) return whole
  const [inner = '', ...rest] = label.split(' via ')
  const translated = rest.length > 0 ? translatedLabel(inner) : undefined
  return translated === undefined
    ? label
    : transactionT('leg.via', { label: translated, via: rest.join(' via ') })
}

function translatedLabel(label: string): string | undefined {
  const token = /^Approve (.+) \(exact\)$/.exec(label)?.[1]
  if (token) return transactionT('leg.approve', { token })
  const pct = /^ZELVAR fee \((\d+(?:\.\d+)?)%\)$/.exec(label)?.[1]
  if (pct) return transactionT('leg.fee', { pct })
  const key = keyOf(label, ['leg.swap', 'leg.refused', 'leg.noPayload'])
  return key && transactionT(key)
}

export function localizeLegNote(note: string): string {
  return localized(note, ['leg.note.notSimulated', 'leg.note.notSimulatedFull', 'leg.note.simpleTransfer'])
}

export function localizeLegError(error: string): string {
  return localized(error, [
    'leg.err.approvalOnNative',
    'leg.err.approvalOtherToken',
    'leg.err.approvalTooMuch',
    'leg.err.noPayload',
    'leg.err.feeUnmeasured',
  ])
}

/** Why a pending transaction can't be sped up or canceled. */
export function localizePendingNote(reason: string): string {
  return localized(reason, ['pending.no.passkey', 'pending.no.account', 'pending.no.network'])
}

function localized(text: string, keys: readonly PlainKey[]): string {
  const key = keyOf(text, keys)
  return key ? transactionT(key) : text
}

function keyOf(text: string, keys: readonly PlainKey[]): PlainKey | undefined {
  return keys.find((key) => TRANSACTION_TEXTS.en[key] === text)
}
