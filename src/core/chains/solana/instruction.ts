import type { ByteWriter } from '#lib/bytes/ByteWriter.ts'

import type { SolanaAccountMeta, SolanaInstruction } from './compileSolanaMessage.ts'

/** A bare address is read-only. */
export function instruction(
  programId: string,
  data: ByteWriter,
  accounts: readonly (string | SolanaAccountMeta)[],
): SolanaInstruction {
  const keys = accounts.map((one) =>
    typeof one === 'string' ? { pubkey: one, isSigner: false, isWritable: false } : one,
  )
  return { programId, keys, data: data.done() }
}

export const writable = (pubkey: string): SolanaAccountMeta => ({ pubkey, isSigner: false, isWritable: true })
export const signer = (pubkey: string): SolanaAccountMeta => ({ pubkey, isSigner: true, isWritable: false })
export const payer = (pubkey: string): SolanaAccountMeta => ({ pubkey, isSigner: true, isWritable: true })
