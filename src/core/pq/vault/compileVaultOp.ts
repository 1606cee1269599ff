/*
 * Packs ordinary Solana instructions into one vault operation and gathers the accounts they name
 * in a single list. Addresses become places in that list, the compact bytes are written from those
 * places, and the same bytes are then expanded against the finished list. The signed form thus
 * comes from the very bytes that the program gets, and the order of `accounts` must not change
 * afterwards.
 */
import type { SolanaAccountMeta, SolanaInstruction } from '#core/chains/solana/compileSolanaMessage.ts'

import {
  expandVaultOp,
  PQ_OP_MAX_ACCOUNTS,
  PQ_OP_MAX_DATA,
  PQ_OP_MAX_INSTRUCTIONS,
  writeVaultOp,
} from './vaultOperation.ts'

export interface CompiledVaultOp {
  /** The accounts of the execute instruction. */
  readonly accounts: readonly SolanaAccountMeta[]
  /** The compact form, for the program. */
  readonly wire: Uint8Array
  /** What the signature covers. */
  readonly expanded: Uint8Array
}

/** The addresses that each operation begins with, in base58. */
export interface VaultOpPlaces {
  readonly payer: string
  readonly state: string
  readonly vault: string
  readonly buffer: string
}

const MAX_ACCOUNTS = 256

/** Turns ordinary instructions, for which the vault signs, into an operation of the vault. */
export function compileVaultOp(
  { payer, state, vault, buffer }: VaultOpPlaces,
  instructions: readonly SolanaInstruction[],
): CompiledVaultOp {
  if (instructions.length === 0 || instructions.length > PQ_OP_MAX_INSTRUCTIONS)
    throw new Error('an operation runs 1 to 16 instructions')
  // These take places 0 to 3. The vault is no signer here, although instructions may mark it as
  // one: that flag goes into the operation's own bytes.
  const accounts = [payer, state, vault, buffer].map((pubkey) => ({
    pubkey,
    isSigner: pubkey === payer,
    isWritable: true,
  }))
  // Finds or adds an address and gives its place. A repeated address keeps its first place, and
  // turns writable for good once one use writes it.
  const placeOf = (pubkey: string, isWritable: boolean): number => {
    const known = accounts.find((account) => account.pubkey === pubkey)
    if (known) {
      known.isWritable ||= isWritable
      return accounts.indexOf(known)
    }
    // A place is written as one byte, so 255 is the last: `Uint8Array.of(256)` would wrap to 0 and
    // point at the payer.
    if (accounts.length === MAX_ACCOUNTS) throw new Error('too many accounts for one vault operation')
    return accounts.push({ pubkey, isSigner: false, isWritable }) - 1
  }
  const compiled = instructions.map(({ programId, keys, data }) => {
    if (keys.length > PQ_OP_MAX_ACCOUNTS) throw new Error('an instruction has too many accounts')
    if (data.length > PQ_OP_MAX_DATA) throw new Error('an instruction carries too much data')
    if (keys.some(({ pubkey, isSigner }) => isSigner && pubkey !== vault))
      throw new Error('only the vault may sign inside a vault operation')
    return {
      program: placeOf(programId, false),
      accounts: keys.map(({ pubkey, isSigner, isWritable }) => ({
        account: placeOf(pubkey, isWritable),
        isSigner,
        isWritable,
      })),
      data,
    }
  })
  const wire = writeVaultOp(compiled, (place) => Uint8Array.of(place))
  const expanded = expandVaultOp(
    wire,
    accounts.map(({ pubkey }) => pubkey),
  )
  return { accounts, wire, expanded }
}
