import { toBigEndian } from '#lib/bytes/bigEndian.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { equalBytes } from '#lib/bytes/equalBytes.ts'
import { base64urlToBytes, bytesToBase64url } from '#lib/encoding/base64url.ts'
import { crc16 } from '#lib/encoding/crc16.ts'

const FRIENDLY = /^[UEk][QK][A-Za-z0-9\-_]{46}$/
const RAW = /^-?\d+:[0-9a-fA-F]{64}$/

// Money sent to an account that has no contract yet stays there; with the other flag it would come back.
const NON_BOUNCEABLE = 0x51

/** The address of an account in the basic workchain, for receiving before its contract exists. */
export function tonAddress(accountId: Uint8Array): string {
  return bytesToBase64url(withChecksum(concatBytes(Uint8Array.of(NON_BOUNCEABLE, 0), accountId)))
}

/** Takes the user-friendly form and the raw one. */
export function isValidTonAddress(text: string): boolean {
  const address = text.trim()
  if (!FRIENDLY.test(address)) return RAW.test(address)
  const data = base64urlToBytes(address)
  return equalBytes(withChecksum(data.subarray(0, 34)), data)
}

function withChecksum(body: Uint8Array): Uint8Array {
  return concatBytes(body, toBigEndian(crc16(body), 2))
}
