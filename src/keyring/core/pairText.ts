import { ed25519 } from '@noble/curves/ed25519.js'

import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { bytesToBase58 } from '#lib/encoding/base58.ts'

/** An Ed25519 key as wallets on Solana and NEAR write it: the secret seed with its public key behind it. */
export function pairText(seed: Uint8Array): string {
  const pair = concatBytes(seed, ed25519.getPublicKey(seed))
  try {
    return bytesToBase58(pair)
  } finally {
    wipe(pair)
  }
}
