import { msgpackRawDecode, msgpackRawEncode } from 'algosdk'
import { expect, test } from 'vitest'

import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'

import { type AlgorandValue, decodeAlgorandMsgpack, encodeAlgorandMsgpack } from './algorandMsgpack.ts'

const integers = [0, 127, 128, 255, 256, 65_535, 65_536, 2 ** 32 - 1, 2 ** 32, 2 ** 53 - 1]
const values: [string, AlgorandValue][] = [
  ...integers.map((value): [string, AlgorandValue] => [`the number ${value}`, value]),
  ['the first large number', 2n ** 53n],
  ['the last number', 2n ** 64n - 1n],
  ['a text of 31 bytes', 'x'.repeat(31)],
  ['a text of 32 bytes', 'é'.repeat(16)],
  ['a text of 256 bytes', 'x'.repeat(256)],
  ['a text of 65536 bytes', 'x'.repeat(65_536)],
  ['255 bytes', new Uint8Array(255)],
  ['256 bytes', new Uint8Array(256)],
  ['65536 bytes', new Uint8Array(65_536)],
  ['a list of 15', Array.from({ length: 15 }, () => 0)],
  ['a list of 16', Array.from({ length: 16 }, () => '')],
  ['nothing', null],
  ['yes and no', [true, false]],
  ['a map of 16', new Map(Array.from({ length: 16 }, (_, index) => [`key ${10 + index}`, true]))],
]

test.each(values)("%s is written as the chain's own library does, and read back", (_, value) => {
  const bytes = encodeAlgorandMsgpack(value)
  expect(bytesToHex(bytes)).toBe(bytesToHex(msgpackRawEncode(value)))
  expect(decodeAlgorandMsgpack(bytes)).toEqual(value)
})

test('maps are sorted and hold nothing empty, while lists keep what they have', () => {
  const empty = [null, false, 0, 0n, '', new Uint8Array(), [], new Map()]
  const fields = new Map<string, AlgorandValue>([
    ['b', [0, '']],
    ['a', 1],
    ['B', true],
    ...empty.map((value, index) => [`empty ${index}`, value] as const),
  ])
  expect(msgpackRawDecode(encodeAlgorandMsgpack(fields), { intDecoding: 'safe' as never })).toEqual({
    B: true,
    a: 1,
    b: [0, ''],
  })
  expect(bytesToHex(encodeAlgorandMsgpack(fields))).toBe('83a142c3a16101a1629200a0')
})

test.each<[AlgorandValue, string]>([
  [0.5, 'msgpack: only integers are supported'],
  [2 ** 53, 'msgpack: only integers are supported'],
  [-1n, 'msgpack: negative integers are not used by Algorand transactions'],
  [2n ** 64n, 'msgpack: integer out of range'],
])('%s is not written: %s', (value, refusal) => {
  expect(() => encodeAlgorandMsgpack(value)).toThrow(refusal)
})

test.each([
  ['d0ff', 'msgpack: unsupported type 0xd0'],
  ['ca00000000', 'msgpack: unsupported type 0xca'],
  ['e0', 'msgpack: unsupported type 0xe0'],
  ['82a16101a16102', 'msgpack: duplicate map key'],
  ['810101', 'msgpack: non-string map key'],
  ['81a161', 'msgpack: truncated'],
  ['0100', 'msgpack: trailing bytes'],
  ['a1ff', 'valid'],
])('%s is not read: %s', (hex, refusal) => {
  expect(() => decodeAlgorandMsgpack(hexToBytes(hex))).toThrow(refusal)
})
