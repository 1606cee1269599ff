/*
 * Adapts ML-KEM-1024 to the suite interface, drawing 32 bytes of coins for an encapsulation from
 * the caller's random source.
 */
import { ml_kem1024 } from '@noble/post-quantum/ml-kem.js'

import { wipe } from '#lib/bytes/wipe.ts'

import type { KemSuite } from './KemSuite.ts'

/** FIPS 203. */
export const KEM_MLKEM1024: KemSuite = {
  id: 2,
  publicKeyBytes: 1568,
  secretKeyBytes: 3168,
  cipherTextBytes: 1568,
  seedBytes: 64,
  keygen: (seed) => ml_kem1024.keygen(seed),
  encapsulate(publicKey, random) {
    const coins = random(32)
    try {
      return ml_kem1024.encapsulate(publicKey, coins)
    } finally {
      // Runs after a throw as well.
      wipe(coins)
    }
  },
  decapsulate: (cipherText, secretKey) => ml_kem1024.decapsulate(cipherText, secretKey),
}
