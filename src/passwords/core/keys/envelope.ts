// XChaCha20-Poly1305, bound to the bucket that carries the envelope. It hides the content and all but the size class;
// it doesn't stop a copy from being posted into the same bucket again.

import type { RandomBytes } from '#core/mail/RandomBytes.ts'
import { attempt } from '#lib/attempt.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { openBytes, sealBytes } from '#lib/crypto/sealBytes.ts'
import { type Hex, hexToBytes } from '#lib/encoding/hex.ts'
import { NONCE } from '#passwords/core/constants.ts'
import { HEAD_BYTES, head, labelled, startsWith } from '#passwords/core/formats.ts'

const MAGIC = 'ZKE1'
const PADDED_LENGTHS = [1024, 2048, 4096, 8192, 16_384]

export function paddedLength(length: number): number {
  const padded = PADDED_LENGTHS.find((one) => one >= length)
  if (!padded) throw new Error('envelope too large')
  return padded
}

export function sealEnvelope(
  key: Uint8Array,
  bucket: Hex,
  plaintext: Uint8Array,
  rng: RandomBytes,
): Uint8Array {
  if (key.length !== 32) throw new Error('seal key must be 32 bytes')
  const padded = new Uint8Array(paddedLength(plaintext.length))
  const nonce = rng(NONCE)
  if (nonce.length !== NONCE) throw new Error('rng returned the wrong nonce size')
  padded.set(plaintext)
  const sealed = sealBytes(key, padded, boundTo(bucket), () => nonce)
  wipe(padded)
  return concatBytes(head(MAGIC), sealed)
}

/** The plaintext with its padding. Never throws: anybody can post anything into a bucket. */
export function openEnvelope(key: Uint8Array, bucket: Hex, envelope: Uint8Array): Uint8Array | undefined {
  if (!startsWith(envelope, head(MAGIC))) return undefined
  return attempt(() => openBytes(key, envelope.subarray(HEAD_BYTES), boundTo(bucket)))
}

const boundTo = (bucket: Hex) => labelled('envelope', hexToBytes(bucket))
