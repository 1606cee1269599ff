// A slot is a vault's root and number, sealed for one way in. It opens only with the same keys, kind, label and bound
// bytes. A slot on chain can never be withdrawn.

import { x25519 } from '@noble/curves/ed25519.js'

import type { RandomBytes } from '#core/mail/RandomBytes.ts'
import { KEM_MLKEM1024 as kem } from '#core/mail/suites/mlKem1024.ts'
import { attempt } from '#lib/attempt.ts'
import { ByteReader } from '#lib/bytes/ByteReader.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { openBytes, sealBytes } from '#lib/crypto/sealBytes.ts'
import {
  AEAD_TAG,
  KEM_BYTES,
  MAX_VAULT_INDEX,
  NONCE,
  ROOT_BYTES,
  X25519_BYTES,
} from '#passwords/core/constants.ts'
import { HEAD_BYTES, deriveKey, head, startsWith } from '#passwords/core/formats.ts'
import { u32 } from '#passwords/core/keys/buckets.ts'
import {
  type BoxPublicKeys,
  type BoxSecretKeys,
  newBoxKey,
  openBoxKey,
} from '#passwords/core/keys/hybridBox.ts'

/**
 * These numbers are written into the head of every slot, so changing one makes existing slots of
 * that kind unreadable.
 */
const KINDS = { recovery: 1, passkey: 2, device: 3 }
export type SlotKind = keyof typeof KINDS

export interface SlotContent {
  readonly root: Uint8Array
  readonly vault: number
}

const CLEAR_BYTES = HEAD_BYTES + KEM_BYTES + X25519_BYTES
/**
 * The clear part is 5 + 1568 + 32 = 1605 bytes. The nonce, root, 4-byte vault number and tag add
 * 76, which makes 1681.
 */
export const SLOT_BYTES = CLEAR_BYTES + NONCE + ROOT_BYTES + 4 + AEAD_TAG

export function checkRecipient({ x25519Pub, kemPub }: BoxPublicKeys): void {
  if (x25519Pub.length !== X25519_BYTES || kemPub.length !== KEM_BYTES)
    throw new Error("a slot's recipient keys have the wrong sizes")
}

export function sealSlot(
  kind: SlotKind,
  recipient: BoxPublicKeys,
  bound: Uint8Array,
  { root, vault }: SlotContent,
  rng: RandomBytes,
): Uint8Array {
  checkRecipient(recipient)
  const { key, cipherText, oneTimePub } = newBoxKey(purposeOf(kind, bound), recipient, rng)
  const clear = concatBytes(head('ZKS1', KINDS[kind]), cipherText, oneTimePub)
  const plain = concatBytes(root, u32(vault))
  const sealed = sealBytes(key, plain, clear, rng)
  // `plain` is a copy, so the caller's root stays usable for sealing the next slot.
  wipe(key, plain)
  return concatBytes(clear, sealed)
}

/** Never throws. The caller wipes the root. */
export function openSlot(
  slot: Uint8Array,
  kind: SlotKind,
  own: BoxSecretKeys,
  bound: Uint8Array,
): SlotContent | undefined {
  // Longer input is accepted, because a passkey slot is followed by its credential id hash and a
  // recovery slot by padding. Their openers deal with that tail.
  if (slot.length < SLOT_BYTES || !startsWith(slot, head('ZKS1', KINDS[kind]))) return undefined
  const clear = slot.subarray(0, CLEAR_BYTES)
  const sent = {
    cipherText: clear.subarray(HEAD_BYTES, -X25519_BYTES),
    oneTimePub: clear.subarray(-X25519_BYTES),
  }
  const key = attempt(() => openBoxKey(purposeOf(kind, bound), own, sent))
  const plain = key && attempt(() => openBytes(key, slot.subarray(CLEAR_BYTES, SLOT_BYTES), clear))
  wipe(key)
  if (!plain) return undefined
  const vault = new ByteReader(plain.subarray(ROOT_BYTES), 'big').u32()
  // `slice` copies the root out before `plain` is wiped; a `subarray` would share its memory. The
  // number is only checked against the maximum here, so comparing it with the expected vault is
  // left to the callers.
  const content = vault <= MAX_VAULT_INDEX ? { root: plain.slice(0, ROOT_BYTES), vault } : undefined
  wipe(plain)
  return content
}

/** Lends the key pair that a factor's secret stands for, and wipes it afterwards. */
export function withSlotKeys<Result>(
  seed: Uint8Array,
  name: string,
  work: (keys: BoxPublicKeys & BoxSecretKeys) => Result,
): Result {
  // Each key has its own label, and the same seed and name give the same pair again, so only the
  // seed has to be kept.
  const x25519Priv = deriveKey(seed, `${name}/x25519`)
  const kemSeed = deriveKey(seed, `${name}/mlkem1024`, [], kem.seedBytes)
  const { publicKey: kemPub, secretKey: kemSecret } = kem.keygen(kemSeed)
  // `work` must finish with the secret keys before it returns: they are wiped at once, even when
  // it throws. A promise that used them later would find them wiped.
  try {
    return work({ x25519Priv, x25519Pub: x25519.getPublicKey(x25519Priv), kemPub, kemSecret })
  } finally {
    wipe(x25519Priv, kemSeed, kemSecret)
  }
}

/**
 * Only the public halves leave the callback, so the result outlives the wipe.
 */
export const slotPublicKeys = (seed: Uint8Array, name: string): BoxPublicKeys =>
  withSlotKeys(seed, name, ({ x25519Pub, kemPub }) => ({ x25519Pub, kemPub }))

/** The whole label reads "kovra/v1/slot/recovery". */
const purposeOf = (kind: SlotKind, bound: Uint8Array) => ({ kem, label: `slot/${kind}`, bound })
