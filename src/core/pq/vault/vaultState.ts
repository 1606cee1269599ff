import { ByteReader } from '#lib/bytes/ByteReader.ts'
import { equalBytes } from '#lib/bytes/equalBytes.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

/** The record that the program keeps of a vault. */
export interface PqVaultState {
  readonly vaultId: Uint8Array
  /** Keys of 32 bytes. */
  readonly root: Uint8Array
  readonly hot: Uint8Array
  /** Which everyday key is the present one. */
  readonly hotIndex: number
  readonly hotUses: number
  readonly rootUses: number
  /** What the next signature has to carry. */
  readonly nonce: bigint
}

const PQ_VAULT_STATE_SIZE = 128
const PQ_VAULT_MAGIC = utf8ToBytes('ZPQVLT01')

export function parseVaultState(data: Uint8Array): PqVaultState {
  if (
    data.length !== PQ_VAULT_STATE_SIZE ||
    !equalBytes(data.subarray(0, PQ_VAULT_MAGIC.length), PQ_VAULT_MAGIC)
  )
    throw new Error('not a ZELVAR vault state account')
  const reader = new ByteReader(data.subarray(PQ_VAULT_MAGIC.length), 'little')
  return {
    vaultId: reader.bytes(32),
    root: reader.bytes(32),
    hot: reader.bytes(32),
    hotIndex: reader.u32(),
    hotUses: reader.u32(),
    rootUses: reader.u32(),
    nonce: reader.u64(),
  }
}
