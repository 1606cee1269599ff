// The slot that never leaves the device. It opens with the seed that the platform keeps.

import type { RandomBytes } from '#core/mail/RandomBytes.ts'
import type { BoxPublicKeys } from '#passwords/core/keys/hybridBox.ts'

import { type SlotContent, openSlot, sealSlot, slotPublicKeys, withSlotKeys } from './unlockSlot.ts'

/**
 * Part of the derivation labels, `device-key/x25519` and `device-key/mlkem1024`: another name
 * gives other keys from the same seed, and existing device slots stop opening.
 */
const KEY_NAME = 'device-key'
const UNBOUND = new Uint8Array()

export const newDeviceSeed = (rng: RandomBytes): Uint8Array => rng(32)

export const devicePublicKeys = (seed: Uint8Array): BoxPublicKeys => slotPublicKeys(seed, KEY_NAME)

export const sealDeviceSlot = (
  content: SlotContent,
  devicePub: BoxPublicKeys,
  rng: RandomBytes,
): Uint8Array => sealSlot('device', devicePub, UNBOUND, content, rng)

/**
 * Gives undefined for a wrong seed, a damaged slot or another kind. On success the caller owns the
 * root.
 */
export const openDeviceSlot = (slot: Uint8Array, seed: Uint8Array): SlotContent | undefined =>
  withSlotKeys(seed, KEY_NAME, (keys) => openSlot(slot, 'device', keys, UNBOUND))
