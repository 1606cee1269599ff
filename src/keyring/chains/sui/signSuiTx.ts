import { ed25519 } from '@noble/curves/ed25519.js'
import { blake2b } from '@noble/hashes/blake2.js'

import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { base64ToBytes, bytesToBase64 } from '#lib/encoding/base64.ts'
import { edKey } from '#keyring/core/chainKeys.ts'
import { borrowSeed } from '#keyring/worker/borrowSeed.ts'
import type { Signer } from '#keyring/worker/context.ts'

/** Says that a transaction is signed, in the first version, for Sui itself: such a signature is good for nothing else. */
const INTENT = Uint8Array.of(0, 0, 0)
const ED25519 = Uint8Array.of(0)

/** Signs what the page built and simulated. The page's own code writes these bytes, no node does. */
export const signSuiTx: Signer<'signSuiTx'> = (context, accountId, transactionB64) => {
  const digest = blake2b(concatBytes(INTENT, base64ToBytes(transactionB64)), { dkLen: 32 })
  return borrowSeed(context, accountId, "Imported-key accounts can't hold Sui", (seed, derivation) => {
    const key = edKey(seed, 'sui', derivation)
    try {
      return bytesToBase64(concatBytes(ED25519, ed25519.sign(digest, key), ed25519.getPublicKey(key)))
    } finally {
      wipe(key)
    }
  })
}
