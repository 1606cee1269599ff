import { sha256 } from '@noble/hashes/sha2.js'

import { bytesToHex } from '#lib/encoding/hex.ts'

import { type AccountAddresses, hdAddresses } from './hdAddresses.ts'

/**
 * Derives each address once, also for a wallet that is locked and opened again: deriving them is costly, and they are no
 * secret. A wallet is known by the hash of its seed, because a restored file may repeat another wallet's id.
 */
export function rememberAddresses(): typeof hdAddresses {
  const known = new Map<string, AccountAddresses>()
  return (seed, derivations) => {
    const wallet = bytesToHex(sha256(seed))
    const missing = derivations.filter((derivation) => !known.has(`${wallet}:${derivation}`))
    if (missing.length > 0)
      for (const [derivation, addresses] of hdAddresses(seed, missing))
        known.set(`${wallet}:${derivation}`, addresses)
    return new Map(
      derivations.flatMap((derivation) => {
        const addresses = known.get(`${wallet}:${derivation}`)
        return addresses ? [[derivation, addresses]] : []
      }),
    )
  }
}
