/*
 * Checks the encoding and parsing of script numbers and pushes at the sizes where their form
 * changes, then the vault script built from them. The script tests parse the finished bytes again
 * and compare the stack depths in them with literal sequences, so a change in the order of witness
 * items or lookups shows up here.
 */
import { describe, expect, test } from 'vitest'

import { PQSB_LAYOUTS } from '#core/pq/bitcoin/layouts/layouts.ts'
import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'

import { buildVaultScript } from './buildVaultScript.ts'
import {
  codeSeparatorEnds,
  decodeScriptNumber,
  parseScript,
  pushData,
  pushNumber,
  scriptNumber,
} from './scriptCode.ts'

// The highest bit holds the sign, so 127 fits one byte while 128 needs a second: 80 alone would
// read as negative zero.
test.each([
  [0, ''],
  [1, '01'],
  [-1, '81'],
  [127, '7f'],
  [128, '8000'],
  [-128, '8080'],
  [255, 'ff00'],
  [256, '0001'],
  [-32_768, '008080'],
])('the script number %i is %s', (value, hex) => {
  expect(bytesToHex(scriptNumber(value))).toBe(hex)
  expect(decodeScriptNumber(hexToBytes(hex), true)).toBe(value)
})

test('numbers that could be shorter pass only where the network lets them', () => {
  // The values are 0, −0, 1 and −1. Math.abs is needed because toBe tells −0 from 0.
  for (const hex of ['00', '80', '0100', '0180']) {
    expect(() => decodeScriptNumber(hexToBytes(hex), true)).toThrow('non-minimal script number')
    expect(Math.abs(decodeScriptNumber(hexToBytes(hex), false))).toBe(hex.length / 2 - 1)
  }
  // The length limit holds even where a longer form is tolerated.
  expect(() => decodeScriptNumber(new Uint8Array(5), false)).toThrow('script number overflow')
})

// Up to 75 the length is its own opcode; then one length byte follows 4c, and from 256 on two
// follow 4d, the low one first: 520 is 0x0208, hence 0802.
test.each([
  [75, '4b'],
  [76, '4c4c'],
  [255, '4cff'],
  [256, '4d0001'],
  [520, '4d0802'],
])('a push of %i bytes begins with %s', (length, head) => {
  const pushed = pushData(new Uint8Array(length))
  expect(bytesToHex(pushed)).toBe(head + '00'.repeat(length))
  expect(parseScript(pushed)).toEqual([
    { op: pushed[0], data: new Uint8Array(length), start: 0, end: pushed.length },
  ])
  expect(() => parseScript(pushed.subarray(0, -1))).toThrow('truncated push')
})

test('short numbers have operations of their own', () => {
  expect([0, 1, 16, 17].map((value) => bytesToHex(pushNumber(value)))).toEqual(['00', '51', '60', '0111'])
  expect(() => pushData(new Uint8Array(521))).toThrow('a push of more than 520 bytes')
})

describe('a vault script', () => {
  // The builder checks only the length and the first byte, so this need not be a point on the
  // curve.
  const key = Uint8Array.of(2, ...new Uint8Array(32).fill(9))
  const build = (layout: keyof typeof PQSB_LAYOUTS) => {
    const { commitments } = PQSB_LAYOUTS[layout]
    // Each commitment is filled with its own index, so a parsed push tells which entry it is.
    return buildVaultScript(
      Array.from({ length: commitments }, (_, entry) => new Uint8Array(20).fill(entry)),
      key,
      PQSB_LAYOUTS[layout],
    )
  }
  // Skips one push per commitment. Numbers from 1 to 16 have no data and so appear as "op 81" and
  // the like.
  const behindPool = (layout: 'sw72' | 'tg72', operations: number) => {
    const { commitments } = PQSB_LAYOUTS[layout]
    return parseScript(build(layout))
      .slice(commitments, commitments + operations)
      .map(({ op, data }) => (data ? decodeScriptNumber(data, true) : `op ${op}`))
      .join(' ')
  }

  test('lays the first entry on top and looks the positions up by depth', () => {
    const [pushed] = parseScript(build('sw72'))
    // The pool is pushed in reverse: entry 78 goes first and entry 0 ends on top.
    expect(pushed?.data?.[0]).toBe(78)
    // idx0 lies right under the 79 commitments, at depth 79. After its lookup 78 are left, and S0
    // is found at 1 number above the pool + 78 + 2 = 81.
    expect(behindPool('sw72', 28)).toBe(
      '79 op 121 op 122 81 op 121 op 169 op 136 78 op 122 op 122 82 op 122 op 166 op 136 ' +
        '81 op 121 op 122 83 op 121 op 169 op 136 80 op 122 op 81 op 147 op 122 84 op 122',
    )
    // Group A fetches the index numbers of positions 6, 1 and 0, then DUP3, SUB, SUB computes a −
    // b + c. The next two lookups begin with a bare ROLL because their numbers already lie on top.
    expect(behindPool('tg72', 24)).toBe(
      '143 op 122 119 op 122 115 op 122 op 111 op 148 op 148 op 122 155 op 122 op 166 op 136 ' +
        'op 122 115 op 121 op 169 op 136 op 122 117 op 121 op 169 op 136',
    )
  })

  test('has a section more than it has positions', () => {
    // One separator per position gives nine ends; the part before the first separator is the
    // additional section.
    expect(codeSeparatorEnds(build('sw72'))).toHaveLength(9)
    expect(codeSeparatorEnds(build('tg72'))).toHaveLength(8)
  })

  test('is built for whole commitments and a compressed key only', () => {
    const { sw72 } = PQSB_LAYOUTS
    const commitments = Array.from({ length: 79 }, () => new Uint8Array(20))
    expect(() => buildVaultScript(commitments.slice(1), key, sw72)).toThrow('wrong number of commitments')
    expect(() => buildVaultScript([new Uint8Array(19), ...commitments.slice(1)], key, sw72)).toThrow(
      'a commitment is 20 bytes',
    )
    expect(() => buildVaultScript(commitments, key.with(0, 4), sw72)).toThrow('compressed public key')
  })
})
