import { sha256 } from '@noble/hashes/sha2.js'

import { bytesToHex } from '#lib/encoding/hex.ts'
import { type AccountAddresses, hdAddresses } from '#keyring/core/hdAddresses.ts'

/** Tests open the same few wallets again and again. Not for the app: a lock forgets whose addresses belong together. */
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
