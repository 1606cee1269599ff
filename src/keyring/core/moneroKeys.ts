import { ed25519 } from '@noble/curves/ed25519.js'
import { keccak_256 } from '@noble/hashes/sha3.js'

import { moneroAddress } from '#core/chains/monero/moneroAddress.ts'
import { fromLittleEndian, toLittleEndian } from '#lib/bytes/littleEndian.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { hkdfSha256 } from '#lib/crypto/hkdfSha256.ts'

const { Point } = ed25519

export interface MoneroKeyPairs {
  privateSpendKey: Uint8Array
  privateViewKey: Uint8Array
  publicSpendKey: Uint8Array
  publicViewKey: Uint8Array
  address: string
}

/** The caller wipes the two private keys. */
export function moneroKeys(seed: Uint8Array, derivation: number): MoneroKeyPairs {
  const material = hkdfSha256(seed, { info: `zelvar-monero-${derivation}` })
  const privateSpendKey = reduced(material)
  wipe(material)
  const digest = keccak_256(privateSpendKey)
  const privateViewKey = reduced(digest)
  wipe(digest)
  const publicSpendKey = timesBase(privateSpendKey)
  const publicViewKey = timesBase(privateViewKey)
  return {
    privateSpendKey,
    privateViewKey,
    publicSpendKey,
    publicViewKey,
    address: moneroAddress(publicSpendKey, publicViewKey),
  }
}

function reduced(bytes: Uint8Array): Uint8Array {
  return toLittleEndian(fromLittleEndian(bytes) % Point.Fn.ORDER, 32)
}

function timesBase(scalar: Uint8Array): Uint8Array {
  return Point.BASE.multiply(fromLittleEndian(scalar)).toBytes()
}
