// Transactions for the guard's tests, built by @solana/kit: none of the app's own codecs takes part.

import {
  AccountRole,
  type Address,
  type Blockhash,
  type Instruction,
  appendTransactionMessageInstructions,
  compileTransaction,
  compressTransactionMessageUsingAddressLookupTables,
  createNoopSigner,
  createTransactionMessage,
  getAddressDecoder,
  getBase64EncodedWireTransaction,
  getU32Encoder,
  getU64Encoder,
  pipe,
  setTransactionMessageFeePayer,
  setTransactionMessageLifetimeUsingBlockhash,
} from '@solana/kit'
import { getTransferSolInstruction } from '@solana-program/system'
import { getTransferInstruction } from '@solana-program/token'
import { ed25519 } from '@noble/curves/ed25519.js'

export const SOL = 1_000_000_000n
export const USDC = 'EPjFWdd5AufqSSqeM2qN1xzybapC8G4wEGGkZwyTDt1v' as Address
export const USDT = 'Es9vMFrzaCERmJfrF4H2FYD4KCoNkY11McCe8BenwNYB' as Address

export const someone = (): Address => getAddressDecoder().decode(ed25519.keygen().publicKey)
export const short = (address: string): string => `${address.slice(0, 4)}…${address.slice(-4)}`
export const u32 = (value: number): number[] => [...getU32Encoder().encode(value)]
export const u64 = (value: bigint | number): number[] => [...getU64Encoder().encode(value)]

export interface BuildOptions {
  readonly blockhash?: string
  readonly tables?: Record<Address, Address[]>
}

export function build(payer: Address, instructions: readonly Instruction[], options: BuildOptions = {}) {
  const { blockhash = someone(), tables = {} } = options
  const lifetime = { blockhash: blockhash as Blockhash, lastValidBlockHeight: 0n }
  const compiled = pipe(
    createTransactionMessage({ version: 0 }),
    (message) => setTransactionMessageFeePayer(payer, message),
    (message) => setTransactionMessageLifetimeUsingBlockhash(lifetime, message),
    (message) => appendTransactionMessageInstructions(instructions, message),
    (message) => compressTransactionMessageUsingAddressLookupTables(message, tables),
    compileTransaction,
  )
  return {
    message: Uint8Array.from(compiled.messageBytes),
    transaction: getBase64EncodedWireTransaction(compiled) as string,
  }
}

export function raw(program: string, accounts: readonly string[], data: readonly number[]): Instruction {
  return {
    programAddress: program as Address,
    accounts: accounts.map((address) => ({ address: address as Address, role: AccountRole.READONLY })),
    data: Uint8Array.from(data),
  }
}

export const computeBudget = (...data: number[]): Instruction =>
  raw('ComputeBudget111111111111111111111111111111', [], data)

/** A million compute units, so that the price in micro-lamports is the fee in lamports. */
export const priorityFee = (lamports: bigint): Instruction[] => [
  computeBudget(2, ...u32(1_000_000)),
  computeBudget(3, ...u64(lamports)),
]

export const paySol = (from: Address, destination: Address, amount: bigint): Instruction =>
  getTransferSolInstruction({ source: createNoopSigner(from), destination, amount })

export const payTokens = (
  owner: Address,
  source: Address,
  destination: Address,
  amount: bigint,
): Instruction => getTransferInstruction({ source, destination, authority: createNoopSigner(owner), amount })
