import { ByteWriter } from '#lib/bytes/ByteWriter.ts'

import type { SolanaInstruction } from './compileSolanaMessage.ts'
import { instruction, payer, signer, writable } from './instruction.ts'
import { ASSOCIATED_TOKEN_PROGRAM_ID, SYSTEM_PROGRAM_ID, TOKEN_PROGRAM_ID } from './programIds.ts'

export function systemTransferIx(from: string, to: string, lamports: bigint): SolanaInstruction {
  return instruction(SYSTEM_PROGRAM_ID, new ByteWriter('little').u32(2).u64(lamports), [
    payer(from),
    writable(to),
  ])
}

export interface SplTransfer {
  /** The two token accounts; `owner` is the wallet that the first belongs to. */
  source: string
  destination: string
  owner: string
  mint: string
  /** Base units. */
  amount: bigint
  decimals: number
  tokenProgram?: string
}

/** The chain refuses it when the mint or its decimals are others. */
export function splTransferCheckedIx(transfer: SplTransfer): SolanaInstruction {
  const data = new ByteWriter('little').u8(12).u64(transfer.amount).u8(transfer.decimals)
  return instruction(transfer.tokenProgram ?? TOKEN_PROGRAM_ID, data, [
    writable(transfer.source),
    transfer.mint,
    writable(transfer.destination),
    signer(transfer.owner),
  ])
}

export interface TokenAccountCreation {
  payer: string
  ata: string
  owner: string
  mint: string
  tokenProgram?: string
}

/** Creates an associated token account, and does nothing where it exists. */
export function createAtaIdempotentIx(creation: TokenAccountCreation): SolanaInstruction {
  return instruction(ASSOCIATED_TOKEN_PROGRAM_ID, new ByteWriter('little').u8(1), [
    payer(creation.payer),
    writable(creation.ata),
    creation.owner,
    creation.mint,
    SYSTEM_PROGRAM_ID,
    creation.tokenProgram ?? TOKEN_PROGRAM_ID,
  ])
}
