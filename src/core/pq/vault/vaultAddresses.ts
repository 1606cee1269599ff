// Where a post-quantum vault on Solana keeps its money and its record. The vault program moves the money only for a C10
// signature over the exact operation (`vaultDigests.ts`).

import { sha256 } from '@noble/hashes/sha2.js'

import { PQ_VAULT_PROGRAM_ID } from '#config/deployment/pqAccounts.ts'
import { type ProgramAddress, findProgramAddress } from '#core/chains/solana/programAddress.ts'
import { solanaAddressBytes } from '#core/chains/solana/solanaAddress.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

/** The payer's upload buffers, counted from 0. */
export const VAULT_BUFFER_SLOTS = 8

/** Names the vault for good, whichever everyday key it has now. A key is its seed and its root, 16 bytes each. */
export function pqVaultId(root: Uint8Array, firstHot: Uint8Array): Uint8Array {
  if (root.length !== 32 || firstHot.length !== 32) throw new Error('vault keys are 32 bytes')
  return sha256(concatBytes(utf8ToBytes('ZELVAR-PQ-SOL-v1/vault'), root, firstHot))
}

/** Holds the coins and owns the token accounts. */
export function pqVaultPda(vaultId: Uint8Array, program = PQ_VAULT_PROGRAM_ID): ProgramAddress {
  return findProgramAddress([utf8ToBytes('vault'), vaultId], program)
}

export function pqVaultStatePda(vaultId: Uint8Array, program = PQ_VAULT_PROGRAM_ID): ProgramAddress {
  return findProgramAddress([utf8ToBytes('state'), vaultId], program)
}

/** Where the payer uploads what doesn't fit into one transaction, such as a signature. */
export function pqVaultBufferPda(payer: string, slot: number, program = PQ_VAULT_PROGRAM_ID): ProgramAddress {
  return findProgramAddress([utf8ToBytes('buf'), solanaAddressBytes(payer), Uint8Array.of(slot)], program)
}
