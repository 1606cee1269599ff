import type { Hex } from '#lib/encoding/hex.ts'

/** An account's root key only rotates its hot key, which signs everything else. The text is part of the derivation. */
export type PqKeyRole = `${'monad' | 'ethereum' | 'solana'}-${'root' | 'hot'}`

/** A C10 public key as the account contract stores it: each half is a `bytes32`, 16 bytes and then zeros. */
export interface PqPublicKey {
  readonly pkSeed: Hex
  readonly pkRoot: Hex
}
