// A passkey's PRF gives two secrets: `locate` names the slot's bucket, `wrap` stands for the key pair that it is sealed to.
// The hash of the credential id follows the slot in the clear, and is bound into its key.

import { sha256 } from '@noble/hashes/sha2.js'

import type { RandomBytes } from '#core/mail/RandomBytes.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { type Hex, hexToBytes } from '#lib/encoding/hex.ts'
import type { BucketReader } from '#passwords/core/BucketClient.ts'
import { labelled } from '#passwords/core/formats.ts'
import { bucketId, u32 } from '#passwords/core/keys/buckets.ts'

import { type ScanOptions, scanBucket } from './scanBucket.ts'
import {
  SLOT_BYTES,
  type SlotContent,
  openSlot,
  sealSlot,
  slotPublicKeys,
  withSlotKeys,
} from './unlockSlot.ts'

export interface PasskeyPrf {
  readonly wrap: Uint8Array
  readonly locate: Uint8Array
}

/** What a passkey provider evaluates the PRF on: the digests of "kovra/v1/prf/wrap" and "kovra/v1/prf/locate". */
export const prfInput = (output: keyof PasskeyPrf): Uint8Array => sha256(labelled(`prf/${output}`))

export const credentialIdHash = (credentialId: Uint8Array): Uint8Array =>
  sha256(labelled('credential-id', credentialId))

export const passkeyBucket = (locate: Uint8Array, vault: number): Hex =>
  bucketId(locate, 'passkey', u32(vault))

export function sealPasskeySlot(
  content: SlotContent,
  { wrap, locate }: PasskeyPrf,
  credIdHash: Uint8Array,
  rng: RandomBytes,
): Uint8Array {
  const bound = concatBytes(hexToBytes(passkeyBucket(locate, content.vault)), credIdHash)
  return concatBytes(sealSlot('passkey', slotPublicKeys(wrap, 'passkey'), bound, content, rng), credIdHash)
}

export function openPasskeySlot(slot: Uint8Array, bucket: Hex, prf: PasskeyPrf): SlotContent | undefined {
  const bound = concatBytes(hexToBytes(bucket), slot.subarray(SLOT_BYTES))
  const content = withSlotKeys(prf.wrap, 'passkey', (keys) => openSlot(slot, 'passkey', keys, bound))
  if (content && passkeyBucket(prf.locate, content.vault) === bucket.toLowerCase()) return content
  wipe(content?.root)
  return undefined
}

export function findPasskeyRoot(
  reader: BucketReader,
  vault: number,
  prf: PasskeyPrf,
  options?: ScanOptions,
): Promise<Uint8Array | undefined> {
  const bucket = passkeyBucket(prf.locate, vault)
  return scanBucket(reader, bucket, 'passkey', (slot) => openPasskeySlot(slot, bucket, prf)?.root, options)
}
