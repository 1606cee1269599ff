import type { RandomBytes } from '#core/mail/RandomBytes.ts'
import { FIELD_P } from '#core/privacy/poseidon2/field.ts'
import { fromBigEndian } from '#lib/bytes/bigEndian.ts'

/** Uniform: what isn't below the field's order is drawn again. */
export function randomFieldElement(random: RandomBytes): bigint {
  const value = BigInt.asUintN(254, fromBigEndian(random(32)))
  return value < FIELD_P ? value : randomFieldElement(random)
}
