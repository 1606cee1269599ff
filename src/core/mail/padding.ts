import { ByteReader } from '#lib/bytes/ByteReader.ts'
import { toBigEndian } from '#lib/bytes/bigEndian.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { openBytes, sealBytes } from '#lib/crypto/sealBytes.ts'

import type { RandomBytes } from './RandomBytes.ts'

/** Plaintexts are padded to one of these, so that a payload's length says little about its text. */
export const MAIL_BUCKET_SIZES = [256, 1024, 4096, 8192, 16384] as const

/** A padded plaintext is its length, itself, then zeros. */
export const LENGTH_FRAME_BYTES = 4

export function mailSizeClass(bytes: number): number {
  const size = MAIL_BUCKET_SIZES.find((one) => one >= bytes)
  if (!size)
    throw new Error(`payload of ${bytes} bytes exceeds the largest bucket (${MAIL_BUCKET_SIZES.at(-1)})`)
  return size
}

/** The end of every envelope: a fresh nonce, then the padded plaintext under XChaCha20-Poly1305. */
export function sealPadded(
  key: Uint8Array,
  plaintext: Uint8Array,
  associatedData: Uint8Array,
  random: RandomBytes,
  paddedBytes = mailSizeClass(LENGTH_FRAME_BYTES + plaintext.length),
): Uint8Array {
  const padded = new Uint8Array(paddedBytes)
  padded.set(toBigEndian(plaintext.length, LENGTH_FRAME_BYTES))
  padded.set(plaintext, LENGTH_FRAME_BYTES)
  const sealed = sealBytes(key, padded, associatedData, random)
  wipe(padded)
  return sealed
}

/** Throws for another key, a changed byte or padding that is not zeros. */
export function openPadded(key: Uint8Array, sealed: Uint8Array, associatedData: Uint8Array): Uint8Array {
  const padded = openBytes(key, sealed, associatedData)
  try {
    const reader = new ByteReader(padded, 'big')
    const plaintext = reader.bytes(reader.u32())
    if (padded.subarray(reader.position).some((byte) => byte !== 0)) throw new Error('bad padding')
    return plaintext
  } finally {
    wipe(padded)
  }
}
