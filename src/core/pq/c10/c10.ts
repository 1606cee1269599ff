// C10: stateless hash-based signatures for the post-quantum accounts. SPHINCS+ over SHA-256, compressed as in "SPHINCS+C"
// (Hülsing, Kudinov, Ronen, Yogev), with parameters of our own: it is not FIPS 205, and no outside vector covers it.
// A key has only 2^18 FORS keys, and weakens as they are reused: it is for far fewer signatures than SLH-DSA's 2^64.

import { hmac } from '@noble/hashes/hmac.js'
import { sha256 } from '@noble/hashes/sha2.js'

import { toBigEndian } from '#lib/bytes/bigEndian.ts'
import { ByteReader } from '#lib/bytes/ByteReader.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { equalBytes } from '#lib/bytes/equalBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'

import {
  C10_MESSAGE_BYTES,
  C10_SEED_BYTES,
  C10_SIGNATURE_BYTES,
  type C10Keypair,
  type C10PublicKey,
  COUNTER_BYTES,
  MAX_COUNTER,
  NODE_BYTES,
} from './c10Params.ts'
import { forsPublicKeyFrom, forsSign } from './fors.ts'
import { hypertreeRoot, hypertreeRootFrom, hypertreeSign } from './hypertree.ts'
import { messageIndexes } from './messageIndexes.ts'
import { TweakableHash } from './TweakableHash.ts'

/** The keypair holds copies of the seed's parts, until `wipeC10Keypair`. */
export function c10Keygen(seed: Uint8Array): C10Keypair {
  if (seed.length !== C10_SEED_BYTES) throw new Error('a C10 seed is 48 bytes')
  const parts = new ByteReader(seed, 'big')
  const [skSeed, skPrf, pkSeed] = [parts.bytes(NODE_BYTES), parts.bytes(NODE_BYTES), parts.bytes(NODE_BYTES)]
  return { skSeed, skPrf, pkSeed, pkRoot: withHash(pkSeed, (hash) => hypertreeRoot(hash, skSeed)) }
}

export function wipeC10Keypair({ skSeed, skPrf }: C10Keypair): void {
  wipe(skSeed, skPrf)
}

/** `optRand` is 16 fresh random bytes; the same ones give the same signature. */
export function c10Sign(keypair: C10Keypair, message: Uint8Array, optRand: Uint8Array): Uint8Array {
  if (message.length !== C10_MESSAGE_BYTES) throw new Error('C10 signs a 32-byte message')
  if (optRand.length !== NODE_BYTES) throw new Error('optRand is 16 bytes')
  const { randomiser, indexes } = searchRandomiser(keypair, message, optRand)
  const signature = withHash(keypair.pkSeed, (hash) => {
    const fors = forsSign(hash, indexes, keypair.skSeed)
    const layers = hypertreeSign(hash, indexes.position, keypair.skSeed, fors.publicKey)
    return concatBytes(randomiser, fors.signature, layers)
  })
  if (!c10Verify(keypair, message, signature)) throw new Error('C10 signature failed its self-check')
  return signature
}

export function c10Verify(publicKey: C10PublicKey, message: Uint8Array, signature: Uint8Array): boolean {
  const { pkSeed, pkRoot } = publicKey
  if (signature.length !== C10_SIGNATURE_BYTES || message.length !== C10_MESSAGE_BYTES) return false
  if (pkSeed.length !== NODE_BYTES || pkRoot.length !== NODE_BYTES) return false
  const reader = new ByteReader(signature, 'big')
  const indexes = messageIndexes(publicKey, reader.bytes(NODE_BYTES), message)
  if (!indexes) return false
  const hash = new TweakableHash(pkSeed)
  const root = hypertreeRootFrom(hash, indexes.position, forsPublicKeyFrom(hash, indexes, reader), reader)
  return root !== undefined && equalBytes(root, pkRoot)
}

function searchRandomiser(keypair: C10Keypair, message: Uint8Array, optRand: Uint8Array) {
  for (let counter = 0; counter < MAX_COUNTER; counter++) {
    const input = concatBytes(optRand, message, toBigEndian(counter, COUNTER_BYTES))
    const randomiser = hmac(sha256, keypair.skPrf, input).subarray(0, NODE_BYTES)
    const indexes = messageIndexes(keypair, randomiser, message)
    if (indexes) return { randomiser, indexes }
  }
  throw new Error('FORS+C search exhausted')
}

function withHash(pkSeed: Uint8Array, work: (hash: TweakableHash) => Uint8Array): Uint8Array {
  const hash = new TweakableHash(pkSeed)
  try {
    return work(hash)
  } finally {
    hash.destroy()
  }
}
