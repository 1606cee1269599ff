import { base58xrp } from '@scure/base'

import { accepts } from '#core/chains/accepts.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { equalBytes } from '#lib/bytes/equalBytes.ts'
import { base58check } from '#lib/encoding/base58check.ts'

const check = base58check(undefined, 'ripple')
const FORM = /^r[1-9A-HJ-NP-Za-km-z]{24,34}$/

/** A classic address of a 20-byte account id. */
export function xrpAddress(accountId: Uint8Array): string {
  return check.encode(concatBytes(Uint8Array.of(0), accountId))
}

/** The 20-byte account id. */
export function decodeXrpAddress(text: string): Uint8Array {
  const address = text.trim()
  const data = fromRippleBase58(address)
  if (data.length !== 25) throw new Error('Invalid XRP address length')
  if (data[0] !== 0) throw new Error('Not a classic XRP address')
  const accountId = data.slice(1, 21)
  if (!equalBytes(fromRippleBase58(xrpAddress(accountId)), data)) throw new Error('Bad XRP checksum')
  return accountId
}

export function isValidXrpAddress(text: string): boolean {
  return FORM.test(text.trim()) && accepts(decodeXrpAddress, text)
}

function fromRippleBase58(text: string): Uint8Array {
  try {
    return base58xrp.decode(text)
  } catch {
    throw new Error('Invalid ripple base58 character')
  }
}
