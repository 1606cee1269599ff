import { ByteReader } from '#lib/bytes/ByteReader.ts'
import { ByteWriter } from '#lib/bytes/ByteWriter.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { hexToBytes } from '#lib/encoding/hex.ts'

// The pieces that transactions of Bitcoin and its relatives are made of.

export interface Outpoint {
  /** 64 hex digits in the order that explorers show. */
  txid: string
  vout: number
}

export interface UtxoTxOutput {
  script: Uint8Array
  value: bigint
}

export function encodeLength(length: number): Uint8Array {
  const writer = new ByteWriter('little')
  if (length < 253) return writer.u8(length).done()
  return length <= 0xffff ? writer.u8(253).u16(length).done() : writer.u8(254).u32(length).done()
}

export function readLength(reader: ByteReader): number {
  const first = reader.u8()
  if (first < 253) return first
  if (first === 255) throw new RangeError('No transaction is that long.')
  return first === 253 ? reader.u16() : reader.u32()
}

/** The bytes behind their length. */
export function encodeSized(bytes: Uint8Array): Uint8Array {
  return concatBytes(encodeLength(bytes.length), bytes)
}

export function encodeOutpoint({ txid, vout }: Outpoint): Uint8Array {
  const id = hexToBytes(txid)
  if (id.length !== 32) throw new Error('A transaction id has 64 hex digits.')
  return new ByteWriter('little').bytes(id.reverse()).u32(vout).done()
}

export function encodeOutput({ script, value }: UtxoTxOutput): Uint8Array {
  return new ByteWriter('little').u64(value).bytes(encodeSized(script)).done()
}

export function readOutput(reader: ByteReader): UtxoTxOutput {
  const value = reader.u64()
  return { value, script: reader.bytes(readLength(reader)) }
}
