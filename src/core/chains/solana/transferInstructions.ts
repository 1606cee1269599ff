import { ByteWriter } from '#lib/bytes/ByteWriter.ts'

import type { SolanaAccountMeta, SolanaInstruction } from './compileSolanaMessage.ts'
import { ASSOCIATED_TOKEN_PROGRAM_ID, SYSTEM_PROGRAM_ID, TOKEN_PROGRAM_ID } from './programIds.ts'

export function systemTransferIx(from: string, to: string, lamports: bigint): SolanaInstruction {
  return {
    programId: SYSTEM_PROGRAM_ID,
    keys: [account(from, 'signer', 'writable'), account(to, 'writable')],
    data: new ByteWriter('little').u32(2).u64(lamports).done(),
  }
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
  return {
    programId: transfer.tokenProgram ?? TOKEN_PROGRAM_ID,
    keys: [
      account(transfer.source, 'writable'),
      account(transfer.mint),
      account(transfer.destination, 'writable'),
      account(transfer.owner, 'signer'),
    ],
    data: new ByteWriter('little').u8(12).u64(transfer.amount).u8(transfer.decimals).done(),
  }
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
  return {
    programId: ASSOCIATED_TOKEN_PROGRAM_ID,
    keys: [
      account(creation.payer, 'signer', 'writable'),
      account(creation.ata, 'writable'),
      account(creation.owner),
      account(creation.mint),
      account(SYSTEM_PROGRAM_ID),
      account(creation.tokenProgram ?? TOKEN_PROGRAM_ID),
    ],
    data: Uint8Array.of(1),
  }
}

function account(pubkey: string, ...rights: readonly ('signer' | 'writable')[]): SolanaAccountMeta {
  return { pubkey, isSigner: rights.includes('signer'), isWritable: rights.includes('writable') }
}
