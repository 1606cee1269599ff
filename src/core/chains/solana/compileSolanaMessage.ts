import { ByteWriter } from '#lib/bytes/ByteWriter.ts'

import { compactU16 } from './compactU16.ts'
import { solanaAddressBytes } from './solanaAddress.ts'

export interface SolanaInstruction {
  /** Base58. */
  programId: string
  keys: readonly SolanaAccountMeta[]
  data: Uint8Array
}

export interface SolanaAccountMeta {
  /** Base58. */
  pubkey: string
  isSigner: boolean
  isWritable: boolean
}

export interface LookupTable {
  /** Base58, like its entries. */
  address: string
  entries: readonly string[]
}

const VERSION_0 = 0x80

/** The bytes that the fee payer signs: a legacy message, without lookup tables. */
export function compileSolanaMessage(
  feePayer: string,
  blockhash: string,
  instructions: readonly SolanaInstruction[],
): Uint8Array<ArrayBuffer> {
  const accounts = collectAccounts(feePayer, instructions)
  return writeBody(new ByteWriter('little'), accounts, [], blockhash, instructions).done()
}

/** A version 0 message. Every account that a table lists is loaded from it, except signers and programs. */
export function compileV0Message(
  feePayer: string,
  blockhash: string,
  instructions: readonly SolanaInstruction[],
  tables: readonly LookupTable[],
): Uint8Array<ArrayBuffer> {
  const programs = new Set(instructions.map(({ programId }) => programId))
  const tableOf = ({ pubkey, isSigner }: SolanaAccountMeta) =>
    isSigner || programs.has(pubkey) ? undefined : tables.find(({ entries }) => entries.includes(pubkey))
  const accounts = collectAccounts(feePayer, instructions)
  const lookups = tables.flatMap((table) => {
    const loaded = accounts.filter((account) => tableOf(account) === table)
    const writable = loaded.filter(({ isWritable }) => isWritable)
    return loaded.length === 0 ? [] : { ...table, writable, readonly: loaded.filter(isReadOnly) }
  })

  const message = writeBody(
    new ByteWriter('little').u8(VERSION_0),
    accounts.filter((account) => !tableOf(account)),
    [...lookups.flatMap(({ writable }) => writable), ...lookups.flatMap(({ readonly }) => readonly)],
    blockhash,
    instructions,
  ).bytes(compactU16(lookups.length))
  for (const { address, entries, writable, readonly } of lookups) {
    message.bytes(solanaAddressBytes(address))
    for (const group of [writable, readonly]) {
      message.bytes(compactU16(group.length))
      for (const { pubkey } of group) message.u8(entries.indexOf(pubkey))
    }
  }
  return message.done()
}

/** Header, static keys, blockhash and instructions. The `loaded` accounts take the indexes after the static ones. */
function writeBody(
  message: ByteWriter,
  accounts: readonly SolanaAccountMeta[],
  loaded: readonly SolanaAccountMeta[],
  blockhash: string,
  instructions: readonly SolanaInstruction[],
): ByteWriter {
  const places = new Map([...accounts, ...loaded].map(({ pubkey }, place) => [pubkey, place]))
  const placeOf = (pubkey: string) => places.get(pubkey) ?? -1

  const signers = accounts.filter(({ isSigner }) => isSigner)
  const others = accounts.filter(({ isSigner }) => !isSigner)
  message
    .u8(signers.length)
    .u8(signers.filter(isReadOnly).length)
    .u8(others.filter(isReadOnly).length)
    .bytes(compactU16(accounts.length))
  for (const { pubkey } of accounts) message.bytes(solanaAddressBytes(pubkey))
  message.bytes(solanaAddressBytes(blockhash)).bytes(compactU16(instructions.length))
  for (const { programId, keys, data } of instructions) {
    message.u8(placeOf(programId)).bytes(compactU16(keys.length))
    for (const { pubkey } of keys) message.u8(placeOf(pubkey))
    message.bytes(compactU16(data.length)).bytes(data)
  }
  return message
}

/** Each account once, with every right that an instruction asks for it, in the order that the header describes. */
function collectAccounts(feePayer: string, instructions: readonly SolanaInstruction[]): SolanaAccountMeta[] {
  const met = new Map<string, SolanaAccountMeta>()
  const meet = ({ pubkey, isSigner, isWritable }: SolanaAccountMeta) => {
    const known = met.get(pubkey)
    met.set(pubkey, {
      pubkey,
      isSigner: isSigner || (known?.isSigner ?? false),
      isWritable: isWritable || (known?.isWritable ?? false),
    })
  }
  meet({ pubkey: feePayer, isSigner: true, isWritable: true })
  for (const { programId, keys } of instructions) {
    meet({ pubkey: programId, isSigner: false, isWritable: false })
    for (const key of keys) meet(key)
  }
  // The fee payer was met first, and nothing comes before a writable signer.
  return [...met.values()].toSorted((a, b) => rank(a) - rank(b))
}

function rank({ isSigner, isWritable }: SolanaAccountMeta): number {
  return (isSigner ? 0 : 2) + (isWritable ? 0 : 1)
}

function isReadOnly({ isWritable }: SolanaAccountMeta): boolean {
  return !isWritable
}
