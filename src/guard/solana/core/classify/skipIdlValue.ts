import type { ByteReader } from '#lib/bytes/ByteReader.ts'

import { IdlDecodeError } from './classification.ts'

const WIDTHS = { u8: 1, u16: 2, u32: 4, u64: 8, u128: 16 } as const
const MAX_BYTES = 1232
const MAX_ITEMS = 64

/** The shape of a Borsh value. Types hold each other by value, so none is recursive and depth needs no limit. */
export type IdlType =
  | keyof typeof WIDTHS
  | 'bool'
  | 'bytes'
  | { readonly option: IdlType }
  | { readonly vec: IdlType }
  | { readonly array: IdlType; readonly length: number }
  | { readonly struct: readonly IdlType[] }
  /** An enum; variants without an entry in `payloads` carry nothing. */
  | { readonly variants: number; readonly payloads?: Readonly<Record<number, readonly IdlType[]>> }

/** Moves the reader past one value. Throws on anything the program's own decoder would not accept. */
export function skipIdlValue(reader: ByteReader, type: IdlType): void {
  const atMost = (limit: number, value: number) => {
    if (value > limit) throw new IdlDecodeError(`${value} is out of range at byte ${reader.position}`)
    return value
  }
  const repeat = (item: IdlType, count: number) => {
    for (let done = 0; done < count; done++) skipIdlValue(reader, item)
  }

  if (type === 'bool') atMost(1, reader.u8())
  else if (type === 'bytes') reader.bytes(atMost(MAX_BYTES, reader.u32()))
  else if (typeof type === 'string') reader.bytes(WIDTHS[type])
  else if ('option' in type) repeat(type.option, atMost(1, reader.u8()))
  else if ('vec' in type) repeat(type.vec, atMost(MAX_ITEMS, reader.u32()))
  else if ('array' in type) repeat(type.array, type.length)
  else if ('struct' in type) for (const field of type.struct) skipIdlValue(reader, field)
  else {
    const variant = atMost(type.variants - 1, reader.u8())
    skipIdlValue(reader, { struct: type.payloads?.[variant] ?? [] })
  }
}
