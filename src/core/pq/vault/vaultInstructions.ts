/*
 * Builds five instructions for the vault program. The first data byte, 0 to 4, picks the action,
 * and the numbers after it are little-endian. A buffer's address comes from payer and slot, so
 * writing, using and closing it need the same pair. Accounts are derived here, except for
 * execution, where the caller passes them.
 */
import { PQ_VAULT_PROGRAM_ID } from '#config/deployment/pqAccounts.ts'
import type { SolanaAccountMeta, SolanaInstruction } from '#core/chains/solana/compileSolanaMessage.ts'
import { instruction, payer as payerOf, writable } from '#core/chains/solana/instruction.ts'
import { SYSTEM_PROGRAM_ID } from '#core/chains/solana/programIds.ts'
import { ByteWriter } from '#lib/bytes/ByteWriter.ts'

import { pqVaultBufferPda, pqVaultId, pqVaultPda, pqVaultStatePda } from './vaultAddresses.ts'

/** Creates the record of a vault; the vault itself can be paid before. */
export function pqVaultInitIx(payer: string, root: Uint8Array, firstHot: Uint8Array): SolanaInstruction {
  // Throws unless both keys have 32 bytes, which fixes the data below at 65 bytes.
  const vaultId = pqVaultId(root, firstHot)
  return instruction(PQ_VAULT_PROGRAM_ID, new ByteWriter('little').u8(0).bytes(root).bytes(firstHot), [
    payerOf(payer),
    writable(pqVaultStatePda(vaultId).address),
    pqVaultPda(vaultId).address,
    SYSTEM_PROGRAM_ID,
  ])
}

export interface BufferChunk {
  readonly slot: number
  /** The total length of all chunks together. */
  readonly totalLength: number
  /** The chunk at 0 creates the buffer, so it goes first. */
  readonly offset: number
  readonly chunk: Uint8Array
}

export function pqVaultWriteBufferIx(
  payer: string,
  { slot, totalLength, offset, chunk }: BufferChunk,
): SolanaInstruction {
  // Length and offset take two bytes each, so a buffer's content can't be described beyond 65,535
  // bytes.
  const data = new ByteWriter('little').u8(1).u8(slot).u16(totalLength).u16(offset).bytes(chunk)
  const accounts = [payerOf(payer), writable(pqVaultBufferPda(payer, slot).address)]
  // Solana creates accounts through the system program, so the chunk at 0 has to name it and later
  // ones don't.
  return instruction(PQ_VAULT_PROGRAM_ID, data, offset === 0 ? [...accounts, SYSTEM_PROGRAM_ID] : accounts)
}

/** Gives the buffer's rent back to the payer. */
export function pqVaultCloseBufferIx(payer: string, slot: number): SolanaInstruction {
  const buffer = writable(pqVaultBufferPda(payer, slot).address)
  return instruction(PQ_VAULT_PROGRAM_ID, new ByteWriter('little').u8(2).u8(slot), [payerOf(payer), buffer])
}

/** Without `wire`, the compact operation is in the buffer, behind the signature. */
export function pqVaultExecIx(
  accounts: readonly SolanaAccountMeta[],
  slot: number,
  validUntil: number,
  wire?: Uint8Array,
): SolanaInstruction {
  // The byte after `validUntil` tells where the operation is: 0 if it follows inline, 1 if it is
  // in the buffer. It points into `accounts` by place, so pass the list from `compileVaultOp` in
  // its order.
  const data = new ByteWriter('little').u8(3).u8(slot).u64(validUntil)
  return instruction(PQ_VAULT_PROGRAM_ID, wire ? data.u8(0).bytes(wire) : data.u8(1), accounts)
}

export function pqVaultRotateIx(rotation: {
  readonly payer: string
  readonly vaultId: Uint8Array
  readonly slot: number
  readonly validUntil: number
  readonly newHot: Uint8Array
  readonly newIndex: number
}): SolanaInstruction {
  const { payer, vaultId, slot, validUntil, newHot, newIndex } = rotation
  // `pqSolRotateDigest` covers `validUntil`, `newHot` and `newIndex` too, so these must be the
  // values that the root key signed.
  const data = new ByteWriter('little').u8(4).u8(slot).u64(validUntil).bytes(newHot).u32(newIndex)
  return instruction(PQ_VAULT_PROGRAM_ID, data, [
    payerOf(payer),
    writable(pqVaultStatePda(vaultId).address),
    writable(pqVaultBufferPda(payer, slot).address),
  ])
}
