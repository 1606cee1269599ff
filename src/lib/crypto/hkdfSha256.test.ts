/*
 * Runs `hkdfSha256` on published inputs and compares the derived bytes with the expected hex. The
 * cases cover short salt and info, inputs longer than a 64-byte hash block, and a call with
 * neither salt nor info.
 */
import { expect, test } from 'vitest'

import { hexToBytes } from '#lib/encoding/hex.ts'

import { hkdfSha256 } from './hkdfSha256.ts'

/**
 * Bytes that count up from `first`: `run(0xb0, 80)` ends at 0xff, the last value a byte can hold.
 */
const run = (first: number, count: number) => Uint8Array.from({ length: count }, (_, index) => first + index)

// RFC 5869, appendices A.1 to A.3
test.each([
  {
    material: new Uint8Array(22).fill(0x0b),
    options: { salt: run(0, 13), info: run(0xf0, 10), length: 42 },
    key: '3cb25f25faacd57a90434f64d0362f2a2d2d0a90cf1a5a4c5db02d56ecc4c5bf34007208d5b887185865',
  },
  {
    material: run(0, 80),
    options: { salt: run(0x60, 80), info: run(0xb0, 80), length: 82 },
    key: 'b11e398dc80327a1c8e7f78c596a49344f012eda2d4efad8a050cc4c19afa97c59045a99cac7827271cb41c65e590e09da3275600c2f09b8367793a9aca3db71cc30c58179ec3e87c14c01d5c1f3434f1d87',
  },
  {
    material: new Uint8Array(22).fill(0x0b),
    options: { length: 42 },
    key: '8da4e775a563c18f715f802a063c5a31b8a11f5c5ee1879ec3454e5f3c738d2d9d201395faa4b61a96c8',
  },
])('$key', ({ material, options, key }) => {
  // Neither 42 nor 82 is a multiple of the 32-byte hash, so cutting the last block is tested too.
  expect(hkdfSha256(material, options)).toEqual(hexToBytes(key))
})
