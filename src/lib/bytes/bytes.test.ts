/*
 * Checks the byte helpers against fixed values and against one another. Joining, comparing and
 * both number orders have their expected bytes written out. A record made by `ByteWriter` is then
 * read back by `ByteReader`, field by field in the same order.
 */
import { describe, expect, test } from 'vitest'

import { fromBigEndian, toBigEndian } from './bigEndian.ts'
import { ByteReader } from './ByteReader.ts'
import { ByteWriter } from './ByteWriter.ts'
import { concatBytes } from './concatBytes.ts'
import { equalBytes } from './equalBytes.ts'
import { fromLittleEndian, toLittleEndian } from './littleEndian.ts'

test('joining and comparing', () => {
  // The empty array in the middle must add nothing.
  const joined = concatBytes(Uint8Array.of(1), new Uint8Array(), Uint8Array.of(2, 3))
  expect(joined).toEqual(Uint8Array.of(1, 2, 3))
  expect(equalBytes(joined, Uint8Array.of(1, 2, 3))).toBe(true)
  expect(equalBytes(joined, Uint8Array.of(1, 2, 4))).toBe(false)
  expect(equalBytes(joined, Uint8Array.of(1, 2))).toBe(false)
})

describe('numbers', () => {
  test('in both orders', () => {
    expect(toBigEndian(0x01_02_03n, 4)).toEqual(Uint8Array.of(0, 1, 2, 3))
    expect(toLittleEndian(0x01_02_03n, 4)).toEqual(Uint8Array.of(3, 2, 1, 0))
    expect(fromBigEndian(Uint8Array.of(0, 1, 2, 3))).toBe(0x01_02_03n)
    expect(fromLittleEndian(Uint8Array.of(3, 2, 1, 0))).toBe(0x01_02_03n)
    // The largest number that 32 bytes can hold has to survive both directions.
    expect(fromBigEndian(toBigEndian(2n ** 256n - 1n, 32))).toBe(2n ** 256n - 1n)
  })

  // 256 and 2^64 are the first numbers too large for 1 and 8 bytes; -1 is refused for its sign,
  // whatever the width.
  test.each([
    [256, 1],
    [2n ** 64n, 8],
    [-1, 4],
  ])('%s does not fit in %s bytes', (value, length) => {
    expect(() => toBigEndian(value, length)).toThrow(RangeError)
    expect(() => toLittleEndian(value, length)).toThrow(RangeError)
  })
})

test.each(['big', 'little'] as const)('a %s-endian format is read as it was written', (order) => {
  // 513 is 0x0201, so its two bytes differ: read in the wrong order it would come out as 258.
  const written = new ByteWriter(order)
    .u8(7)
    .u16(513)
    .u32(70_000)
    .u64(2n ** 63n)
    .u128(5)
    .bytes(Uint8Array.of(9, 8))
    .done()
  const reader = new ByteReader(written, order)
  expect([reader.u8(), reader.u16(), reader.u32(), reader.u64(), reader.u128()]).toEqual([
    7,
    513,
    70_000,
    2n ** 63n,
    5n,
  ])
  expect(() => reader.end()).toThrow('2 bytes are left over.')
  // A refused read doesn't move the position, so the last two bytes can still be read below.
  expect(() => reader.bytes(3)).toThrow('The data ends too early.')
  expect(reader.bytes(2)).toEqual(Uint8Array.of(9, 8))
  reader.end()
})
