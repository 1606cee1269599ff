import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { bytesToBase64 } from '#lib/encoding/base64.ts'

import { compactU16 } from './compactU16.ts'

/** A transaction with one signature, as nodes take it. */
export function serializeSignedSolanaTx(message: Uint8Array, signature: Uint8Array): string {
  if (signature.length !== 64) throw new Error('bad signature length')
  return bytesToBase64(concatBytes(compactU16(1), signature, message))
}
