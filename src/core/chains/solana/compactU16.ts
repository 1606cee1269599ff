import type { ByteReader } from '#lib/bytes/ByteReader.ts'

/** How Solana writes lengths: seven bits a byte, the lowest first, the top bit set while more follow. */
export function compactU16(value: number): Uint8Array<ArrayBuffer> {
  if (!Number.isInteger(value) || value < 0 || value > 0xffff)
    throw new RangeError('The length does not fit in 16 bits.')
  const bytes: number[] = []
  let rest = value
  while (rest > 0x7f) {
    bytes.push((rest & 0x7f) | 0x80)
    rest >>= 7
  }
  return Uint8Array.from([...bytes, rest])
}

/** Nothing for a length that needs a fourth byte or more than 16 bits. */
export function readCompactU16(reader: ByteReader): number | undefined {
  let value = 0
  for (let shift = 0; shift < 21; shift += 7) {
    const byte = reader.u8()
    value |= (byte & 0x7f) << shift
    if (byte < 0x80) return value > 0xffff ? undefined : value
  }
  return undefined
}
