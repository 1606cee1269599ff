/*
 * Packs a vault's public keys into a fixed binary layout, reads them back, and reduces them to
 * values that can be compared. Encoding and decoding must keep the same field order and sizes, as
 * the layout stores no lengths. The fingerprint and the safety number both hash the encoded bytes,
 * so a change to the layout changes both.
 */
import { sha512 } from '@noble/hashes/sha2.js'

import { type HybridKey, SIG_MLDSA87_ED25519 } from '#core/mail/suites/signatureSuites.ts'
import { ByteReader } from '#lib/bytes/ByteReader.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { type Hex, bytesTo0x, hexToBytes } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'
import { CARD_BYTES, KEM_BYTES, LAYOUT_VERSION, X25519_BYTES } from '#passwords/core/constants.ts'
import { HEAD_BYTES, digestOf, head, labelled, startsWith } from '#passwords/core/formats.ts'

/** The public half of a vault's keys: what others need to share a folder with it, and to check what it wrote. */
export interface VaultCard {
  readonly vaultId: Uint8Array
  readonly storageAddress: Hex
  readonly x25519Pub: Uint8Array
  readonly kemPub: Uint8Array
  readonly sigPublic: HybridKey
}

const MAGIC = 'ZKC1'
const PQ_BYTES = SIG_MLDSA87_ED25519.pqPublicKeyBytes
const SAFETY_GROUPS = 12

/** Leaves out every secret of a key set. */
export function cardOf({ vaultId, storageAddress, x25519Pub, kemPub, sigPublic }: VaultCard): VaultCard {
  // Fields are picked by name because a full key set also fits the VaultCard type, and passing it
  // on whole would carry its secrets along.
  return { vaultId, storageAddress, x25519Pub, kemPub, sigPublic }
}

export function encodeCard({ vaultId, storageAddress, x25519Pub, kemPub, sigPublic }: VaultCard): Uint8Array {
  const fields = [vaultId, hexToBytes(storageAddress), x25519Pub, kemPub, sigPublic.ed, sigPublic.pq]
  const sizes = [16, 20, X25519_BYTES, KEM_BYTES, 32, PQ_BYTES]
  // Without this check a short field would shift those after it, and the decoder would cut the
  // card in the wrong places.
  if (fields.some((field, at) => field.length !== sizes[at]))
    throw new Error('card fields have the wrong sizes')
  return concatBytes(head(MAGIC), ...fields)
}

export function decodeCard(bytes: Uint8Array): VaultCard {
  // The exact length rules out missing and trailing bytes, so the reads below use up the card
  // completely.
  if (bytes.length !== CARD_BYTES) throw new Error('card has the wrong length')
  if (!startsWith(bytes, utf8ToBytes(MAGIC))) throw new Error('not a Kovra card')
  if (bytes[MAGIC.length] !== LAYOUT_VERSION) throw new Error('unknown card version')
  const reader = new ByteReader(bytes.subarray(HEAD_BYTES), 'big')
  return {
    vaultId: reader.bytes(16),
    storageAddress: bytesTo0x(reader.bytes(20)),
    x25519Pub: reader.bytes(X25519_BYTES),
    kemPub: reader.bytes(KEM_BYTES),
    sigPublic: { ed: reader.bytes(32), pq: reader.bytes(PQ_BYTES) },
  }
}

/**
 * The address is hashed as bytes, so its letter case makes no difference.
 */
export const cardFingerprint = (card: VaultCard): string => digestOf(encodeCard(card))

export const isSameCard = (a: VaultCard, b: VaultCard): boolean => cardFingerprint(a) === cardFingerprint(b)

/** Twelve groups of five digits (199 bits), for two people to compare aloud. */
export function safetyNumber(card: VaultCard): string {
  // Twelve groups of five bytes use 60 of the 64 digest bytes.
  const digest = new ByteReader(sha512(labelled('safety-number', encodeCard(card))), 'big')
  // Five bytes are reduced to five digits; a remainder of 1664 is shown as "01664", which keeps
  // the groups equally long.
  const group = () => String(digest.uint(5) % 100_000n).padStart(5, '0')
  return Array.from({ length: SAFETY_GROUPS }, group).join(' ')
}
