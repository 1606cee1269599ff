/*
 * Encodes and decodes the parts of a Bitcoin script: pushes, numbers and whole operation lists.
 * Writers go from a number through its shortest bytes to the shortest push; readers split the
 * script with parseScript, on which both the operation count and the separator positions rest. The
 * functions keep no state, and malformed input throws.
 */
import { toLittleEndian, fromLittleEndian } from '#lib/bytes/littleEndian.ts'
import { ByteReader } from '#lib/bytes/ByteReader.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'

import { OP } from './opcodes.ts'

export interface ScriptOp {
  readonly op: number
  /** The pushed bytes; empty for OP_0. */
  readonly data?: Uint8Array
  readonly start: number
  /** Behind the operation and its data. */
  readonly end: number
}

export const MAX_PUSH_BYTES = 520

/**
 * Takes the shortest length prefix, but does not replace one-byte values by number operations;
 * pushNumber does that.
 */
export function pushData(data: Uint8Array): Uint8Array {
  const { length } = data
  if (length > MAX_PUSH_BYTES) throw new Error(`a push of more than ${MAX_PUSH_BYTES} bytes`)
  if (length < OP.PUSHDATA1) return concatBytes(Uint8Array.of(length), data)
  if (length <= 0xff) return concatBytes(Uint8Array.of(OP.PUSHDATA1, length), data)
  return concatBytes(Uint8Array.of(OP.PUSHDATA2), toLittleEndian(length, 2), data)
}

export function pushNumber(value: number): Uint8Array {
  // 1 to 16 map to N1 to N16. Zero goes on to pushData as empty bytes and becomes the single byte
  // 00.
  if (value >= 1 && value <= 16) return Uint8Array.of(OP.N1 - 1 + value)
  return pushData(scriptNumber(value))
}

/** Little-endian and as short as can be, with the sign in the highest bit. */
export function scriptNumber(value: number): Uint8Array {
  if (!Number.isInteger(value)) throw new Error('script number must be an integer')
  if (value === 0) return new Uint8Array()
  const magnitude = Math.abs(value)
  // Leaves room for the sign bit: 127 has 7 bits and takes 1 byte, 128 has 8 and takes 2.
  const length = Math.floor(magnitude.toString(2).length / 8) + 1
  const bytes = toLittleEndian(magnitude, length)
  if (value < 0) bytes[length - 1] = (bytes[length - 1] as number) | 0x80
  return bytes
}

export function decodeScriptNumber(bytes: Uint8Array, requireMinimal: boolean, maxLength = 4): number {
  if (bytes.length > maxLength) throw new Error('script number overflow')
  const last = bytes.at(-1)
  if (last === undefined) return 0
  // A last byte that holds nothing but the sign is justified only when the byte before it uses its
  // highest bit: ff00 (255) passes, 0100 is refused. A lone 00 or 80 is refused too, since zero is
  // the empty string of bytes.
  if (requireMinimal && (last & 0x7f) === 0 && ((bytes.at(-2) ?? 0) & 0x80) === 0)
    throw new Error('non-minimal script number')
  // The sign bit must be cleared before the bytes are read as a magnitude.
  const magnitude = Number(fromLittleEndian(Uint8Array.of(...bytes.subarray(0, -1), last & 0x7f)))
  return last & 0x80 ? -magnitude : magnitude
}

export function parseScript(script: Uint8Array): ScriptOp[] {
  const reader = new ByteReader(script, 'little')
  const ops: ScriptOp[] = []
  while (reader.left > 0) {
    const start = reader.position
    const op = reader.u8()
    // Opcodes above PUSHDATA4 carry no data, the number operations N1 to N16 among them.
    if (op > OP.PUSHDATA4) {
      ops.push({ op, start, end: reader.position })
      continue
    }
    try {
      // PUSHDATA1, 2 and 4 are followed by 1, 2 and 4 length bytes: 2 to the power 0, 1 and 2.
      const length = op < OP.PUSHDATA1 ? op : Number(reader.uint(2 ** (op - OP.PUSHDATA1)))
      ops.push({ op, data: reader.bytes(length), start, end: reader.position })
    } catch {
      throw new Error('truncated push')
    }
  }
  return ops
}

/** What counts towards the limit of one script. */
export function countOps(script: Uint8Array): number {
  const weights = parseScript(script).map(({ op }) => {
    // Pushes and everything else up to N16 are free.
    if (op <= OP.N16) return 0
    return op === OP.CHECKMULTISIG || op === OP.CHECKMULTISIGVERIFY ? 21 : 1
  })
  return weights.reduce<number>((sum, weight) => sum + weight, 0)
}

/** Where each section after the first begins: a signature covers the script from the last separator before it. */
export function codeSeparatorEnds(script: Uint8Array): number[] {
  // Takes the end and not the start, so the separator itself stays outside the section that
  // follows it.
  return parseScript(script).flatMap(({ op, end }) => (op === OP.CODESEPARATOR ? [end] : []))
}
