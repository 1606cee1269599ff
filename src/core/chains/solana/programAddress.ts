import { ed25519 } from '@noble/curves/ed25519.js'
import { sha256 } from '@noble/hashes/sha2.js'

import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { bytesToBase58 } from '#lib/encoding/base58.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

import { ASSOCIATED_TOKEN_PROGRAM_ID, TOKEN_PROGRAM_ID } from './programIds.ts'
import { solanaAddressBytes } from './solanaAddress.ts'

export interface ProgramAddress {
  /** Base58. */
  address: string
  bump: number
}

/** The address that a program derives from some seeds: the first one that no key can sign for. */
export function findProgramAddress(seeds: readonly Uint8Array[], programId: string): ProgramAddress {
  const tail = concatBytes(solanaAddressBytes(programId), utf8ToBytes('ProgramDerivedAddress'))
  for (let bump = 255; bump >= 0; bump--) {
    const hash = sha256(concatBytes(...seeds, Uint8Array.of(bump), tail))
    if (!isOnCurve(hash)) return { address: bytesToBase58(hash), bump }
  }
  throw new Error('no viable PDA bump')
}

/** Where a wallet keeps its tokens of one mint. */
export function associatedTokenAddress(owner: string, mint: string, tokenProgram = TOKEN_PROGRAM_ID): string {
  const seeds = [owner, tokenProgram, mint].map(solanaAddressBytes)
  return findProgramAddress(seeds, ASSOCIATED_TOKEN_PROGRAM_ID).address
}

/** Whether a key can exist for the address. Programs own those for which none can. */
export function isOnCurve(bytes: Uint8Array): boolean {
  try {
    // The chain takes encodings that RFC 8032 refuses, as ZIP 215 does.
    ed25519.Point.fromBytes(bytes, true)
    return true
  } catch {
    return false
  }
}
