/*
 * Draws one new root and seals it, together with the vault number, once for each way in: recovery,
 * and a passkey, a device key or both. The arguments checked at the top throw before any
 * randomness is drawn. Recovery and passkey slots come back as posts that carry their bucket ids,
 * while the device slot is returned apart from them, without a bucket.
 */
import type { RandomBytes } from '#core/mail/RandomBytes.ts'
import type { PostItem } from '#passwords/core/BucketClient.ts'
import { ROOT_BYTES } from '#passwords/core/constants.ts'
import { checkVaultIndex } from '#passwords/core/formats.ts'
import type { BoxPublicKeys } from '#passwords/core/keys/hybridBox.ts'

import { sealDeviceSlot } from './deviceSlot.ts'
import { type PasskeyPrf, passkeyBucket, sealPasskeySlot } from './passkeySlot.ts'
import { checkSeedKey, recoveryBucket, sealRecoverySlot } from './recoverySlot.ts'
import { type SlotContent, checkRecipient } from './unlockSlot.ts'

export interface SlotPost extends PostItem {
  readonly kind: 'recovery' | 'passkey'
}

export interface InitialSlots extends SlotContent {
  /** The recovery slot first. */
  readonly posts: readonly SlotPost[]
  readonly deviceSlot: Uint8Array | undefined
}

interface Factors {
  readonly vault?: number
  readonly kitPub: BoxPublicKeys
  readonly seedKey: Uint8Array
  readonly passkey?: { readonly prf: PasskeyPrf; readonly credIdHash: Uint8Array } | undefined
  readonly devicePub?: BoxPublicKeys | undefined
  readonly rng: RandomBytes
}

/** A new root with its ways in: always recovery, and at least one for every day. */
export function createInitialSlots({
  vault = 0,
  kitPub,
  seedKey,
  passkey,
  devicePub,
  rng,
}: Factors): InitialSlots {
  checkVaultIndex(vault)
  checkRecipient(kitPub)
  checkSeedKey(seedKey)
  if (!passkey && !devicePub) throw new Error('give the vault an everyday unlock: a passkey or a device key')
  // This same array goes back to the caller in the result, so it must not be wiped here.
  const content = { root: rng(ROOT_BYTES), vault }
  // The order of sealing decides which random bytes each slot gets, and the frozen fingerprint in
  // `slots.test.ts` depends on it.
  const recovery = sealRecoverySlot(content, kitPub, seedKey, rng)
  const posts: SlotPost[] = [{ kind: 'recovery', bucket: recoveryBucket(seedKey, vault), payload: recovery }]
  if (passkey) {
    const payload = sealPasskeySlot(content, passkey.prf, passkey.credIdHash, rng)
    posts.push({ kind: 'passkey', bucket: passkeyBucket(passkey.prf.locate, vault), payload })
  }
  return { ...content, posts, deviceSlot: devicePub && sealDeviceSlot(content, devicePub, rng) }
}
