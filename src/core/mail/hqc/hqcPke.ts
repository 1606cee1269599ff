/*
 * The public-key encryption within HQC, on bit vectors modulo X^n − 1. All randomness is expanded
 * from seeds, so equal inputs give equal bytes and decryption can derive y again from its 32-byte
 * key. Messages go through Reed-Solomon and then Reed-Muller, and come back through the decoders
 * in reverse.
 */
import { sha3_512 } from '@noble/hashes/sha3.js'

import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'

import type { HqcTables } from './hqcTables.ts'
import { reedMullerDecode, reedMullerEncode } from './reedMuller.ts'
import { reedSolomonDecode, reedSolomonEncode } from './reedSolomon.ts'
import { expand, sampleFixedWeight, sampleRejection } from './samplers.ts'
import { addSparse, hqcSparseMul, vectorFromBytes, vectorToBytes } from './vectors.ts'

const SEED_BYTES = 32

/** The encryption key is the seed of h, then s = x + h·y. The caller wipes the decryption key. */
export function hqcPkeKeygen(
  tables: HqcTables,
  seed: Uint8Array,
): { encryptionKey: Uint8Array; decryptionKey: Uint8Array } {
  const { n, nBytes, omega } = tables
  const seeds = sha3_512.create().update(seed).update(Uint8Array.of(2)).digest()
  // A view into the digest, not a copy: wiping the digest here would destroy the key that is
  // returned.
  const decryptionKey = seeds.subarray(0, SEED_BYTES)
  const publicSeed = seeds.subarray(SEED_BYTES)
  // Both samplers read on in one stream. Drawing y first lets decryption stop after it, without x.
  const { y, x } = expand(decryptionKey, [], (read) => ({
    y: sampleRejection(read, n, omega),
    x: sampleRejection(read, n, omega),
  }))
  const s = addSparse(hqcSparseMul(n, y, publicVector(tables, publicSeed)), x)
  wipeVectors(x, y)
  return { encryptionKey: concatBytes(publicSeed, vectorToBytes(s, nBytes)), decryptionKey }
}

/** u = r1 + h·r2, then v = code(message) + s·r2 + e, cut to the length of the code. */
export function hqcPkeEncrypt(
  tables: HqcTables,
  encryptionKey: Uint8Array,
  message: Uint8Array,
  theta: Uint8Array,
): Uint8Array {
  const { n, nBytes, n1n2Bytes, omegaE, omegaR } = tables
  const h = publicVector(tables, encryptionKey.subarray(0, SEED_BYTES))
  const s = vectorFromBytes(n, encryptionKey.subarray(SEED_BYTES))
  // The order of these draws decides the ciphertext, so it must not change.
  const { r2, e, r1 } = expand(theta, [], (read) => ({
    r2: sampleFixedWeight(read, n, omegaR),
    e: sampleFixedWeight(read, n, omegaE),
    r1: sampleFixedWeight(read, n, omegaR),
  }))
  const u = addSparse(hqcSparseMul(n, r2, h), r1)
  const noise = addSparse(hqcSparseMul(n, r2, s), e)
  const symbols = reedSolomonEncode(tables, message)
  const code = reedMullerEncode(tables, symbols)
  // The noise is cut to the code's length, for HQC-1 from 2209 bytes to 2208. addBytes then turns
  // it into v in place.
  const parts = [vectorToBytes(u, nBytes), addBytes(vectorToBytes(noise, n1n2Bytes), code)]
  const encrypted = concatBytes(...parts)
  wipeVectors(r2, e, r1, u, noise)
  // Only now, since the parts had to be joined first.
  wipe(symbols, code, ...parts)
  return encrypted
}

export function hqcPkeDecrypt(
  tables: HqcTables,
  decryptionKey: Uint8Array,
  encrypted: Uint8Array,
): Uint8Array {
  const { n, nBytes, n1n2Bytes, omega } = tables
  const y = expand(decryptionKey, [], (read) => sampleRejection(read, n, omega))
  const product = hqcSparseMul(n, y, vectorFromBytes(n, encrypted.subarray(0, nBytes)))
  // Adding is XOR, so v + u·y cancels h·r2·y and leaves code(message) + x·r2 + r1·y + e. Those
  // products of sparse vectors are the errors that the decoders have to remove.
  const code = addBytes(vectorToBytes(product, n1n2Bytes), encrypted.subarray(nBytes))
  const symbols = reedMullerDecode(tables, code)
  const message = reedSolomonDecode(tables, symbols)
  wipeVectors(y, product)
  wipe(code, symbols)
  return message
}

/**
 * h is as long as s but travels as its seed; key generation and encryption must expand it alike.
 */
function publicVector({ n, nBytes }: HqcTables, publicSeed: Uint8Array): Int32Array {
  return expand(publicSeed, [], (read) => vectorFromBytes(n, read(nBytes)))
}

/**
 * Overwrites and returns `sum`, whose length decides; bytes missing from `other` count as zero.
 */
function addBytes(sum: Uint8Array, other: Uint8Array): Uint8Array {
  for (let at = 0; at < sum.length; at++) sum[at] = (sum[at] ?? 0) ^ (other[at] ?? 0)
  return sum
}

/**
 * Takes lists of positions as well as whole vectors, for both are Int32Arrays.
 */
function wipeVectors(...vectors: readonly Int32Array[]): void {
  for (const vector of vectors) vector.fill(0)
}
