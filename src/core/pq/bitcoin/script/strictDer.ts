import { fromBigEndian } from '#lib/bytes/bigEndian.ts'

/** Whether a signature with its hash type behind it is written in the one way that the network takes (BIP-66). */
export function isStrictDer(signature: Uint8Array): boolean {
  const { length } = signature
  if (length < 9 || length > 73 || signature[0] !== 0x30 || signature[1] !== length - 3) return false
  const rLength = signature[3] as number
  const sLength = signature[5 + rLength]
  if (sLength === undefined || rLength + sLength + 7 !== length) return false
  return isDerInteger(signature.subarray(2, 4 + rLength)) && isDerInteger(signature.subarray(4 + rLength, -1))
}

/** Reads a signature that is strict DER. */
export function signatureValues(signature: Uint8Array): { r: bigint; s: bigint } {
  const end = 4 + (signature[3] as number)
  return { r: fromBigEndian(signature.subarray(4, end)), s: fromBigEndian(signature.subarray(end + 2, -1)) }
}

/** Positive, and without a zero in front that it doesn't need. */
function isDerInteger([type, length, first = 0x80, second = 0]: Uint8Array): boolean {
  if (type !== 2 || length === 0 || first >= 0x80) return false
  return first !== 0 || length === 1 || second >= 0x80
}
