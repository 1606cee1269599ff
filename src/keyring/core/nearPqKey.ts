import { ml_dsa65 } from '@noble/post-quantum/ml-dsa.js'
import { sha3_256 } from '@noble/hashes/sha3.js'

import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

import { pqSeed } from './pqSeed.ts'

/** The key that guards a NEAR account against quantum computers, beside its Ed25519 key (ML-DSA-65, FIPS 204). */
export interface NearPqKey {
  /** 32 bytes. */
  seed: Uint8Array
  secretKey: Uint8Array
  /** 1952 bytes. */
  publicKey: Uint8Array
  /** The short name under which nodes list the key. */
  handle: Uint8Array
}

/** The 32 bytes from which the key is generated. The caller wipes them. */
export const nearPqSeed = (walletSeed: Uint8Array, derivation: number): Uint8Array =>
  pqSeed(walletSeed, { family: 'ml-dsa-65/near', account: derivation, index: 0 }, 32)

/** Keeps secrets until `wipeNearPqKey`. */
export function nearPqKey(walletSeed: Uint8Array, derivation: number): NearPqKey {
  const seed = nearPqSeed(walletSeed, derivation)
  const { secretKey, publicKey } = ml_dsa65.keygen(seed)
  return { seed, secretKey, publicKey, handle: nearPqHandle(publicKey) }
}

export function wipeNearPqKey({ seed, secretKey }: NearPqKey): void {
  wipe(seed, secretKey)
}

/** Hedged: two signatures of one hash differ, and both hold. */
export function signWithNearPqKey(hash: Uint8Array, { secretKey }: NearPqKey): Uint8Array {
  return ml_dsa65.sign(hash, secretKey)
}

function nearPqHandle(publicKey: Uint8Array): Uint8Array {
  return sha3_256(concatBytes(utf8ToBytes('near:ml-dsa-65-pubkey-hash:v1'), publicKey))
}
