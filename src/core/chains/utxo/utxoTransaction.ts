import { ByteReader } from '#lib/bytes/ByteReader.ts'
import { ByteWriter } from '#lib/bytes/ByteWriter.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { doubleSha256 } from '#lib/encoding/doubleSha256.ts'
import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'

import {
  type Outpoint,
  type UtxoTxOutput,
  encodeLength,
  encodeOutpoint,
  encodeOutput,
  encodeSized,
  readLength,
  readOutput,
} from './transactionCodec.ts'

export interface WrittenTransaction {
  version: number
  inputs: readonly (Outpoint & { sequence: number })[]
  outputs: readonly UtxoTxOutput[]
  lockTime: number
}

export interface UtxoTransaction extends WrittenTransaction {
  inputs: readonly UtxoTxInput[]
}

export interface UtxoTxInput extends Outpoint {
  value: bigint
  sequence: number
}

/** `scripts` and `witnesses` unlock the inputs in their order; an input without a script gets an empty one. */
export function encodeUtxoTransaction(
  { version, inputs, outputs, lockTime }: WrittenTransaction,
  scripts: readonly Uint8Array[],
  witnesses: readonly (readonly Uint8Array[])[] = [],
): Uint8Array {
  const writer = new ByteWriter('little').u32(version)
  if (witnesses.length > 0) writer.u8(0).u8(1)
  writer.bytes(encodeLength(inputs.length))
  for (const [place, input] of inputs.entries()) {
    writer
      .bytes(encodeOutpoint(input))
      .bytes(encodeSized(scripts[place] ?? new Uint8Array()))
      .u32(input.sequence)
  }
  writer.bytes(encodeLength(outputs.length)).bytes(concatBytes(...outputs.map(encodeOutput)))
  for (const items of witnesses)
    writer.bytes(encodeLength(items.length)).bytes(concatBytes(...items.map(encodeSized)))
  return writer.u32(lockTime).done()
}

/** What a key signs for one input in the first kind of transaction. The amounts are not part of it. */
export function legacySignatureHash(
  transaction: UtxoTransaction,
  place: number,
  lockingScript: Uint8Array,
  hashType: number,
): Uint8Array {
  const scripts = transaction.inputs.map((_, at) => (at === place ? lockingScript : new Uint8Array()))
  return doubleSha256(
    concatBytes(encodeUtxoTransaction(transaction, scripts), new ByteWriter('little').u32(hashType).done()),
  )
}

/** What a key signs for one input of a witness program (BIP-143), and on Bitcoin Cash for any. */
export function witnessSignatureHash(
  transaction: UtxoTransaction,
  place: number,
  lockingScript: Uint8Array,
  hashType: number,
): Uint8Array {
  const value = transaction.inputs[place]?.value ?? 0n
  return doubleSha256(bip143Preimage(transaction, place, lockingScript, value, hashType))
}

const NONE = 2
const SINGLE = 3
const ANYONE_CAN_PAY = 0x80
const NOTHING = new Uint8Array(32)

/** The message itself (BIP-143). `hashType` says which inputs and outputs it covers. */
export function bip143Preimage(
  { version, inputs, outputs, lockTime }: WrittenTransaction,
  place: number,
  lockingScript: Uint8Array,
  value: bigint,
  hashType: number,
): Uint8Array {
  const input = inputs[place]
  if (!input) throw new RangeError('No such input')
  const covered = hashType & 31
  const allInputs = (hashType & ANYONE_CAN_PAY) === 0
  const allOutputs = covered !== SINGLE && covered !== NONE
  const signedOutputs = allOutputs ? outputs : outputs.slice(place, place + (covered === SINGLE ? 1 : 0))
  const sequences = inputs.map(({ sequence }) => new ByteWriter('little').u32(sequence).done())
  return new ByteWriter('little')
    .u32(version)
    .bytes(allInputs ? doubleSha256(concatBytes(...inputs.map(encodeOutpoint))) : NOTHING)
    .bytes(allInputs && allOutputs ? doubleSha256(concatBytes(...sequences)) : NOTHING)
    .bytes(encodeOutpoint(input))
    .bytes(encodeSized(lockingScript))
    .u64(value)
    .u32(input.sequence)
    .bytes(
      allOutputs || signedOutputs.length > 0
        ? doubleSha256(concatBytes(...signedOutputs.map(encodeOutput)))
        : NOTHING,
    )
    .u32(lockTime)
    .u32(hashType)
    .done()
}

export interface PastTransaction {
  txid: string
  outputs: UtxoTxOutput[]
}

/** Reads a transaction from a node or an explorer, and works out its id: only the true one has that of its coins. */
export function readPastTransaction(hex: string): PastTransaction {
  const bytes = hexToBytes(hex)
  const reader = new ByteReader(bytes, 'little')
  const version = reader.bytes(4)
  // Where inputs are counted, a zero says that witnesses come later. They are no part of the id.
  const start = bytes[4] === 0 ? 6 : 4
  reader.bytes(start - 4)
  for (let left = readLength(reader); left > 0; left--) {
    reader.bytes(36)
    reader.bytes(readLength(reader) + 4)
  }
  const outputs = Array.from({ length: readLength(reader) }, () => readOutput(reader))
  const named = concatBytes(version, bytes.subarray(start, reader.position), bytes.subarray(-4))
  return { txid: bytesToHex(doubleSha256(named).reverse()), outputs }
}
