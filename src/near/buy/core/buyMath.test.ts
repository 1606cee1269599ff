import { parseUnits } from 'viem'
import { expect, test } from 'vitest'

import { measureArrivedNear, roundTripText, slippageForLimit } from './buyMath.ts'

const yocto = (near: string) => parseUnits(near, 24)
const funds = (spendable: string, wnear = '0') => ({ spendable: yocto(spendable), wnear: yocto(wnear) })

test.each([
  ['tops up the fee reserve first', funds('0.05'), funds('10.05'), '9.85', '9.85'],
  ['that all went to the reserve buys nothing', funds('0'), funds('0.19'), '0', '0'],
  ['as wNEAR counts whole', funds('0', '3'), funds('0', '13'), '0', '10'],
  ['leaves other money that came meanwhile alone', funds('1'), funds('51', '4'), '6.1', '10.1'],
])('a delivery of 10 NEAR %s', (_, before, after, native, total) => {
  expect(measureArrivedNear(before, after, yocto('10'))).toEqual({
    native: yocto(native),
    total: yocto(total),
  })
})

test('slippage narrows to what the limit leaves', () => {
  expect([2000n, 1010n, 1000n, 900n].map((out) => slippageForLimit(out, 1000n, 200))).toEqual([
    200,
    99,
    undefined,
    undefined,
  ])
})

test('a round trip reads as a loss or a gain', () => {
  expect([roundTripText(90n, 100n), roundTripText(102n, 100n)]).toEqual(['−10.0%', '+2.0%'])
})
