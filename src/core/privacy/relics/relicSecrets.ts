// The Cindreval vault holds each relic under the tag of a secret. Whoever knows the secret can move the relic.

import type { RandomBytes } from '#core/mail/RandomBytes.ts'
import { tagOfSecret } from '#core/privacy/confidential/confidentialHashes.ts'
import { FIELD_P } from '#core/privacy/poseidon2/field.ts'
import { toBigEndian } from '#lib/bytes/bigEndian.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { hkdfSha256 } from '#lib/crypto/hkdfSha256.ts'
import { nonZeroScalar } from '#lib/crypto/nonZeroScalar.ts'

/** Slots that the account fills itself, and slots whose tags it hands out to receive. */
export type RelicBranch = 'slot' | 'recv'

/** A scan of derived slots stops after this many unused ones in a row. */
export const RELIC_SCAN_GAP = 20

const RELIC_SALT = 'dunmoc-festavorn/q8'

/** `root` is the `secret` of the account's confidential keys. */
export function deriveRelicSecret(root: bigint, slot: number, branch: RelicBranch = 'slot'): bigint {
  if (!Number.isSafeInteger(slot) || slot < 0) throw new RangeError('slot must be a non-negative integer')
  if (branch !== 'slot' && branch !== 'recv') throw new RangeError('unknown branch')
  const material = toBigEndian(inFieldRange(root, 'root secret'), 32)
  const expanded = hkdfSha256(material, { salt: RELIC_SALT, info: `${branch}/${slot}`, length: 48 })
  wipe(material)
  return nonZeroScalar(expanded, FIELD_P)
}

export function relicSlotTag(root: bigint, slot: number, branch: RelicBranch = 'slot'): bigint {
  return tagOfSecret(deriveRelicSecret(root, slot, branch))
}

/** For a relic that is given away as a key: no phrase brings it back. */
export function randomRelicSecret(random: RandomBytes): bigint {
  return nonZeroScalar(random(48), FIELD_P)
}

export function relicTagBytes(tag: bigint): Uint8Array {
  return toBigEndian(inFieldRange(tag, 'tag'), 32)
}

type Ranged = 'root secret' | 'secret' | 'tag' | "the new holder's tag"

export function inFieldRange(value: bigint, what: Ranged): bigint {
  if (value <= 0n || value >= FIELD_P) throw new RangeError(`${what} out of range`)
  return value
}
