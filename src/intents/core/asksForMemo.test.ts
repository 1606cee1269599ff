import { expect, test } from 'vitest'

import { asksForMemo } from './asksForMemo.ts'

test.each([
  ['xrp', 'external', undefined, 'open'],
  ['stellar', 'external', 'rMira', 'answered'],
  ['ton', 'external', 'rSomebodyElse', 'open'],
  ['xrp', 'mine', undefined, undefined],
  ['evm', 'external', undefined, undefined],
] as const)(
  'on %s to an address of the kind "%s", answered for %s: %s',
  (kind, delivery, noMemoFor, memo) => {
    expect(asksForMemo(kind, { delivery, address: ' rMira ', noMemoFor })).toBe(memo)
  },
)
