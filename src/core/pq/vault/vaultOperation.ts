// The two forms of what a vault runs. The program gets the compact one, in which one byte points into its account list.
// The signature covers the expanded one, which names each account whole.

import { solanaAddressBytes } from '#core/chains/solana/solanaAddress.ts'
import { ByteReader } from '#lib/bytes/ByteReader.ts'
import { ByteWriter } from '#lib/bytes/ByteWriter.ts'
import { bytesToBase58 } from '#lib/encoding/base58.ts'

export const PQ_OP_MAX_INSTRUCTIONS = 16
export const PQ_OP_MAX_ACCOUNTS = 64
export const PQ_OP_MAX_DATA = 4096

const SIGNER = 1
const WRITABLE = 2

/** `Account` is a place in the account list, or an address in base58. */
export interface VaultInstruction<Account> {
  readonly program: Account
  readonly accounts: readonly VaultAccount<Account>[]
  readonly data: Uint8Array
}

export interface VaultAccount<Account> {
  readonly account: Account
  readonly isSigner: boolean
  readonly isWritable: boolean
}

/** Refuses a compact operation that points beyond its list. */
export function decodeVaultOpWire(wire: Uint8Array, accountCount: number): VaultInstruction<number>[] {
  return readOperation(wire, (reader) => {
    const index = reader.u8()
    if (index >= accountCount) throw new RangeError('There is no such account.')
    return index
  })
}

export function readExpandedVaultOp(expanded: Uint8Array): VaultInstruction<string>[] {
  return readOperation(expanded, (reader) => bytesToBase58(reader.bytes(32)))
}

/** What the signature has to cover, from what the program gets. */
export function expandVaultOp(wire: Uint8Array, accounts: readonly string[]): Uint8Array<ArrayBuffer> {
  return writeVaultOp(decodeVaultOpWire(wire, accounts.length), (index) =>
    solanaAddressBytes(accounts[index] as string),
  )
}

export function writeVaultOp<Account>(
  instructions: readonly VaultInstruction<Account>[],
  bytesOf: (account: Account) => Uint8Array,
): Uint8Array<ArrayBuffer> {
  const writer = new ByteWriter('little').u8(instructions.length)
  for (const { program, accounts, data } of instructions) {
    writer.bytes(bytesOf(program)).u8(accounts.length)
    for (const { account, isSigner, isWritable } of accounts)
      writer.bytes(bytesOf(account)).u8((isSigner ? SIGNER : 0) | (isWritable ? WRITABLE : 0))
    writer.u16(data.length).bytes(data)
  }
  return writer.done()
}

function readOperation<Account>(
  bytes: Uint8Array,
  readAccount: (reader: ByteReader) => Account,
): VaultInstruction<Account>[] {
  try {
    const reader = new ByteReader(bytes, 'little')
    const count = atMost(reader.u8(), PQ_OP_MAX_INSTRUCTIONS)
    if (count === 0) throw new RangeError('There is nothing in it.')
    const instructions = Array.from({ length: count }, () => ({
      program: readAccount(reader),
      accounts: Array.from({ length: atMost(reader.u8(), PQ_OP_MAX_ACCOUNTS) }, () => {
        const account = readAccount(reader)
        const flags = atMost(reader.u8(), SIGNER | WRITABLE)
        return { account, isSigner: (flags & SIGNER) !== 0, isWritable: (flags & WRITABLE) !== 0 }
      }),
      data: reader.bytes(atMost(reader.u16(), PQ_OP_MAX_DATA)),
    }))
    reader.end()
    return instructions
  } catch (cause) {
    throw new Error('bad op', { cause })
  }
}

function atMost(value: number, limit: number): number {
  if (value > limit) throw new RangeError(`${value} is above ${limit}.`)
  return value
}
