import { secp256k1 } from '@noble/curves/secp256k1.js'

import { bytesTo0x, hexToBytes, type Hex } from '#lib/encoding/hex.ts'

export interface EvmSignature {
  r: Hex
  s: Hex
  yParity: 0 | 1
}

/** Signs 32 bytes as they are. */
export function signDigest(digest: Uint8Array | Hex, privateKey: Uint8Array): EvmSignature {
  const bytes = typeof digest === 'string' ? hexToBytes(digest) : digest
  const signature = secp256k1.sign(bytes, privateKey, { prehash: false, format: 'recovered' })
  return {
    r: bytesTo0x(signature.slice(1, 33)),
    s: bytesTo0x(signature.slice(33)),
    yParity: signature[0] === 1 ? 1 : 0,
  }
}

/** The 65 bytes that contracts and websites check. */
export function joinSignature({ r, s, yParity }: EvmSignature): Hex {
  return `${r}${s.slice(2)}${yParity === 1 ? '1c' : '1b'}` as Hex
}
