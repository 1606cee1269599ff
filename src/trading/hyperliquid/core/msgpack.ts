// The part of MessagePack that actions need, always in the shortest form: the venue hashes its own encoding of the
// action, so a signature holds only if both agree in every byte.

import { toBigEndian } from '#lib/bytes/bigEndian.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'

/** A form's first byte, and how many bytes of number follow it. */
type Form = readonly [marker: number, bytes: number]

interface Family {
  /** Numbers below `below` are added to `base` and take one byte. */
  readonly fixed: readonly [base: number, below: number]
  readonly forms: readonly Form[]
  readonly beyond: string
}

const NUMBER: Family = {
  fixed: [0, 128],
  forms: [
    [0xcc, 1],
    [0xcd, 2],
    [0xce, 4],
    [0xcf, 8],
  ],
  beyond: 'number too large',
}
const TEXT: Family = {
  fixed: [0xa0, 32],
  forms: [
    [0xd9, 1],
    [0xda, 2],
  ],
  beyond: 'string too long',
}
const LIST: Family = { fixed: [0x90, 16], forms: [[0xdc, 2]], beyond: 'array too long' }
const MAP: Family = { fixed: [0x80, 16], forms: [[0xde, 2]], beyond: 'map too large' }

export function msgpack(value: unknown): Uint8Array {
  if (value === null) return Uint8Array.of(0xc0)
  if (typeof value === 'boolean') return Uint8Array.of(value ? 0xc3 : 0xc2)
  if (typeof value === 'number' && !Number.isSafeInteger(value))
    throw new Error('msgpack: only whole numbers are allowed in an action')
  if (typeof value === 'number' || typeof value === 'bigint') {
    if (value < 0) throw new Error('msgpack: negative numbers are not allowed in an action')
    return header(NUMBER, value)
  }
  if (typeof value === 'string') {
    const bytes = new TextEncoder().encode(value)
    return concatBytes(header(TEXT, bytes.length), bytes)
  }
  if (Array.isArray(value)) return concatBytes(header(LIST, value.length), ...value.map(msgpack))
  if (typeof value !== 'object')
    throw new Error('msgpack: a field without a value is not allowed in an action')
  const entries = Object.entries(value)
  return concatBytes(header(MAP, entries.length), ...entries.flat().map(msgpack))
}

function header({ fixed: [base, below], forms, beyond }: Family, count: number | bigint): Uint8Array {
  if (count < below) return Uint8Array.of(base + Number(count))
  const form = forms.find(([, bytes]) => count < 1n << BigInt(8 * bytes))
  if (!form) throw new Error(`msgpack: ${beyond}`)
  return concatBytes(Uint8Array.of(form[0]), toBigEndian(count, form[1]))
}
