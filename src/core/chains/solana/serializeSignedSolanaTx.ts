import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { bytesToBase64 } from '#lib/encoding/base64.ts'

import { compactU16 } from './compactU16.ts'

/** A transaction as nodes take it. The fee payer's signature comes first. */
export function serializeSignedSolanaTx(message: Uint8Array, ...signatures: readonly Uint8Array[]): string {
  if (signatures.length === 0 || signatures.some(({ length }) => length !== 64))
    throw new Error('bad signature length')
  return bytesToBase64(concatBytes(compactU16(signatures.length), ...signatures, message))
}
