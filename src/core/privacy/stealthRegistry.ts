import { keccak_256 } from '@noble/hashes/sha3.js'

import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { type Hex, bytesTo0x, hexToBytes } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

/** The ERC-6538 singleton. Whoever is registered there under an address receives the private payments meant for it. */
export const STEALTH_REGISTRY_ADDRESS = '0x6538E6bf4B0eBd30A8Ea093027Ac2422ce5d6538'

export function isStealthRegistry(address: string | null | undefined): boolean {
  return address?.toLowerCase() === STEALTH_REGISTRY_ADDRESS.toLowerCase()
}

/** The bucket of the mail contract in which an address posts its stealth meta-addresses. */
export function stealthMetaTopic(address: string): Hex {
  return bytesTo0x(keccak_256(concatBytes(utf8ToBytes('zelvar-stealth/v1/meta'), hexToBytes(address))))
}
