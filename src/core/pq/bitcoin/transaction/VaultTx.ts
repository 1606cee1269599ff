/*
 * Holds a Bitcoin transaction as plain data and turns it into bytes and back, with the id, the
 * sizes and the signature hash worked out from those bytes. Writing and the BIP-143 preimage are
 * left to the general codec, while reading is done here, field by field in wire order.
 */
import {
  type Outpoint,
  type UtxoTxOutput,
  readLength,
  readOutput,
} from '#core/chains/utxo/transactionCodec.ts'
import { encodeUtxoTransaction, bip143Preimage } from '#core/chains/utxo/utxoTransaction.ts'
import { ByteReader } from '#lib/bytes/ByteReader.ts'
import { doubleSha256 } from '#lib/encoding/doubleSha256.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'

export interface VaultTx {
  version: number
  inputs: VaultTxInput[]
  outputs: UtxoTxOutput[]
  lockTime: number
}

export interface VaultTxInput extends Outpoint {
  sequence: number
  scriptSig: Uint8Array
  /** The bottom of the stack first. */
  witness: Uint8Array[]
}

/** Covers every input and output. */
export const SIGHASH_ALL = 1

export function serializeTx(tx: VaultTx, withWitness = true): Uint8Array {
  const witnesses = tx.inputs.map(({ witness }) => witness)
  const scripts = tx.inputs.map(({ scriptSig }) => scriptSig)
  // When every witness is empty the plain form is written, even if witnesses were asked for.
  const hasWitness = withWitness && witnesses.some(({ length }) => length > 0)
  return encodeUtxoTransaction(tx, scripts, hasWitness ? witnesses : [])
}

/** Refuses whatever stands behind the transaction. */
export function parseTx(bytes: Uint8Array): VaultTx {
  const reader = new ByteReader(bytes, 'little')
  const version = reader.u32()
  let inputCount = readLength(reader)
  // No transaction is without inputs: the zero announces witnesses.
  const hasWitness = inputCount === 0
  if (hasWitness) {
    if (reader.u8() !== 1) throw new Error('bad segwit flag')
    // The zero was only a marker; the real count follows the flag.
    inputCount = readLength(reader)
  }
  const inputs = listOf(inputCount, () => readInput(reader))
  const outputs = listOf(readLength(reader), () => readOutput(reader))
  // Witnesses stand behind all outputs, one list for each input, so the inputs are read with empty
  // lists and filled here.
  if (hasWitness)
    for (const input of inputs)
      input.witness = listOf(readLength(reader), () => reader.bytes(readLength(reader)))
  const lockTime = reader.u32()
  if (reader.left > 0) throw new Error('trailing bytes after the transaction')
  return { version, inputs, outputs, lockTime }
}

/** The witnesses are no part of the id. */
export function txidOf(tx: VaultTx): string {
  // Ids are written with the hash's bytes back to front.
  return bytesToHex(doubleSha256(serializeTx(tx, false)).reverse())
}

export function weightOf(tx: VaultTx): number {
  // Bytes outside the witnesses count four times, witness bytes once. With 100 bytes bare and 150
  // in full that is 300 + 150 = 450, or 113 virtual bytes after rounding up.
  return 3 * serializeTx(tx, false).length + serializeTx(tx).length
}

export function vsizeOf(tx: VaultTx): number {
  return Math.ceil(weightOf(tx) / 4)
}

/** What a signature of a witness program covers (BIP-143). `scriptCode` starts behind the last separator. */
export function sighash(
  tx: VaultTx,
  inputIndex: number,
  scriptCode: Uint8Array,
  value: bigint,
  hashType = SIGHASH_ALL,
): Uint8Array {
  return doubleSha256(bip143Preimage(tx, inputIndex, scriptCode, value, hashType))
}

/**
 * Copies the byte arrays too, so a change to the clone's scripts or witnesses leaves the original
 * alone.
 */
export function cloneTx({ inputs, outputs, ...rest }: VaultTx): VaultTx {
  return {
    ...rest,
    inputs: inputs.map((input) => ({
      ...input,
      scriptSig: input.scriptSig.slice(),
      witness: input.witness.map((item) => item.slice()),
    })),
    outputs: outputs.map(({ script, value }) => ({ script: script.slice(), value })),
  }
}

function readInput(reader: ByteReader): VaultTxInput {
  const txid = bytesToHex(reader.bytes(32).reverse())
  const vout = reader.u32()
  const scriptSig = reader.bytes(readLength(reader))
  // `sequence` is read while this object is built, and must be read after the script, as it stands
  // on the wire.
  return { txid, vout, scriptSig, sequence: reader.u32(), witness: [] }
}

/** Grows with what is really there: a count from outside reserves nothing. */
function listOf<Item>(count: number, read: () => Item): Item[] {
  const items: Item[] = []
  while (items.length < count) items.push(read())
  return items
}
