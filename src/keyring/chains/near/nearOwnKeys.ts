import { ed25519 } from '@noble/curves/ed25519.js'

import { wipe } from '#lib/bytes/wipe.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import { edKey } from '#keyring/core/chainKeys.ts'
import { type NearPqKey, nearPqKey, wipeNearPqKey } from '#keyring/core/nearPqKey.ts'
import { borrowSeed } from '#keyring/worker/borrowSeed.ts'
import type { SignerContext } from '#keyring/worker/context.ts'

/** The two keys of this wallet that an account on NEAR may have. */
export interface NearOwnKeys {
  /** The account is named after its first key. */
  accountId: string
  /** Lent, and wiped when the work with it is done. */
  classicKey: Uint8Array
  classicPublicKey: Uint8Array
  /** Made on first use, which takes a moment. */
  quantum(): NearPqKey
}

export function borrowNearOwnKeys<Result>(
  context: SignerContext,
  accountId: string,
  work: (own: NearOwnKeys) => Result,
): Promise<Result> {
  return borrowSeed(context, accountId, "Imported-key accounts can't hold NEAR", (seed, derivation) => {
    const classicKey = edKey(seed, 'near', derivation)
    try {
      const classicPublicKey = ed25519.getPublicKey(classicKey)
      return work({
        accountId: bytesToHex(classicPublicKey),
        classicKey,
        classicPublicKey,
        quantum: () => context.keep(accountId, 'near-pq', () => nearPqKey(seed, derivation), wipeNearPqKey),
      })
    } finally {
      wipe(classicKey)
    }
  })
}
