// The recovery slot needs both parts: the seed key names its bucket, opens its envelope and goes into its key; the Recovery
// Kit holds the key pair that it is sealed to.

import type { RandomBytes } from '#core/mail/RandomBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { BucketReader } from '#passwords/core/BucketClient.ts'
import { deriveKey, isZero } from '#passwords/core/formats.ts'
import { bucketId, u32 } from '#passwords/core/keys/buckets.ts'
import { openEnvelope, paddedLength, sealEnvelope } from '#passwords/core/keys/envelope.ts'
import type { BoxPublicKeys } from '#passwords/core/keys/hybridBox.ts'

import { KIT_SEED_BYTES } from './recoveryKit.ts'
import { type ScanOptions, scanBucket } from './scanBucket.ts'
import {
  SLOT_BYTES,
  type SlotContent,
  openSlot,
  sealSlot,
  slotPublicKeys,
  withSlotKeys,
} from './unlockSlot.ts'

export const newKitSeed = (rng: RandomBytes): Uint8Array => rng(KIT_SEED_BYTES)

export const kitPublicKey = (kitSeed: Uint8Array): BoxPublicKeys => slotPublicKeys(kitSeed, 'kit')

/**
 * The vault number goes into the id, so a search with a wrong number looks in a different bucket.
 */
export const recoveryBucket = (seedKey: Uint8Array, vault: number): Hex =>
  bucketId(seedKey, 'recovery', u32(vault))

export function checkSeedKey(seedKey: Uint8Array): void {
  if (seedKey.length !== 32) throw new Error('a recovery seed key must be 32 bytes')
}

export function sealRecoverySlot(
  content: SlotContent,
  kitPub: BoxPublicKeys,
  seedKey: Uint8Array,
  rng: RandomBytes,
): Uint8Array {
  // There are two layers. The slot is sealed to the kit's public keys with the seed key bound in,
  // then wrapped in an envelope whose key comes from the seed key alone. Sealing needs only the
  // kit's public half; opening needs the kit seed itself.
  const slot = sealSlot('recovery', kitPub, seedKey, content, rng)
  const key = envelopeKey(seedKey)
  const payload = sealEnvelope(key, recoveryBucket(seedKey, content.vault), slot, rng)
  wipe(key)
  return payload
}

/** The root, which the caller wipes. */
export function openRecoverySlot(
  payload: Uint8Array,
  bucket: Hex,
  kitSeed: Uint8Array,
  seedKey: Uint8Array,
): Uint8Array | undefined {
  if (kitSeed.length !== KIT_SEED_BYTES)
    throw new Error(`a Recovery Kit seed must be ${KIT_SEED_BYTES} bytes`)
  checkSeedKey(seedKey)
  const key = envelopeKey(seedKey)
  const slot = openEnvelope(key, bucket, payload)
  wipe(key)
  // `openSlot` ignores what follows `SLOT_BYTES`, so the padding is checked here: exactly the
  // padded length of one slot, with zeros after it. An envelope that didn't open has no length and
  // fails the same test.
  if (slot?.length !== paddedLength(SLOT_BYTES) || !isZero(slot.subarray(SLOT_BYTES))) return undefined
  const content = withSlotKeys(kitSeed, 'kit', (keys) => openSlot(slot, 'recovery', keys, seedKey))
  // The number inside must lead back to the bucket that was read. A slot for vault 2 that lies in
  // the bucket of vault 0 decrypts, but is refused here and its root wiped.
  if (content && recoveryBucket(seedKey, content.vault) === bucket.toLowerCase()) return content.root
  wipe(content?.root)
  return undefined
}

export function findRecoveryRoot(
  reader: BucketReader,
  vault: number,
  kitSeed: Uint8Array,
  seedKey: Uint8Array,
  options?: ScanOptions,
): Promise<Uint8Array | undefined> {
  const bucket = recoveryBucket(seedKey, vault)
  const open = (payload: Uint8Array) => openRecoverySlot(payload, bucket, kitSeed, seedKey)
  return scanBucket(reader, bucket, 'recovery', open, options)
}

const envelopeKey = (seedKey: Uint8Array) => deriveKey(seedKey, 'recovery/envelope')
