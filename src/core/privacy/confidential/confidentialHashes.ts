// The hashes behind hidden balances. The provers compute the same values, bit for bit. `nonce` counts an account's
// updates: before the first one its blinding and its balance are zero.

import { fieldMod } from '#core/privacy/poseidon2/field.ts'
import { poseidon2Hash4 } from '#core/privacy/poseidon2/poseidon2.ts'

/** "zelvar" and one byte. */
export const DOMAIN_V1 = {
  COMMIT: 0x7a656c76617201n,
  BLIND: 0x7a656c76617202n,
  SELF: 0x7a656c76617203n,
  PAD: 0x7a656c76617204n,
} as const

/** "zelvar2" and one byte; also for version 3 and for relics. */
export const DOMAIN_V2 = {
  COMMIT: 0x7a656c7661723201n,
  BLIND: 0x7a656c7661723202n,
  SELF: 0x7a656c7661723203n,
  TAG: 0x7a656c7661723204n,
} as const

export function commitV1(amount: bigint, blinding: bigint, ownerX: bigint): bigint {
  return poseidon2Hash4(amount, blinding, ownerX, DOMAIN_V1.COMMIT)
}

export function blindV1(viewSecret: bigint, nonce: bigint, context: bigint): bigint {
  return nonce === 0n ? 0n : poseidon2Hash4(viewSecret, nonce, context, DOMAIN_V1.BLIND)
}

/** The balance that an account encrypted to itself. */
export function openSelfCtV1(viewSecret: bigint, nonce: bigint, context: bigint, selfCt: bigint): bigint {
  return nonce === 0n ? 0n : fieldMod(selfCt - poseidon2Hash4(viewSecret, nonce, context, DOMAIN_V1.SELF))
}

/** What a note's sender adds to its amount and its blinding. */
export function notePadsV1(sharedX: bigint): { amount: bigint; blinding: bigint } {
  return {
    amount: poseidon2Hash4(sharedX, 0n, 0n, DOMAIN_V1.PAD),
    blinding: poseidon2Hash4(sharedX, 1n, 0n, DOMAIN_V1.PAD),
  }
}

export function commitV2(amount: bigint, blinding: bigint, ownerTag: bigint): bigint {
  return poseidon2Hash4(amount, blinding, ownerTag, DOMAIN_V2.COMMIT)
}

export function blindV2(secret: bigint, nonce: bigint, context: bigint): bigint {
  return nonce === 0n ? 0n : poseidon2Hash4(secret, nonce, context, DOMAIN_V2.BLIND)
}

export function selfPadV2(secret: bigint, nonce: bigint, context: bigint): bigint {
  return poseidon2Hash4(secret, nonce, context, DOMAIN_V2.SELF)
}

export function openSelfCtV2(secret: bigint, nonce: bigint, context: bigint, selfCt: bigint): bigint {
  return nonce === 0n ? 0n : fieldMod(selfCt - selfPadV2(secret, nonce, context))
}

/** The public name of a secret, as it is registered on chain. */
export function tagOfSecret(secret: bigint): bigint {
  return poseidon2Hash4(secret, 0n, 0n, DOMAIN_V2.TAG)
}
