import { expect, test } from 'vitest'

import { UserError } from '#lib/UserError.ts'

import { FeeShort, feeShortOn, NoFeeCoin } from './FeeShort.ts'

const base = { id: 'base', gasToken: { symbol: 'ETH', decimals: 18 } }

test.each([
  ['our own count', new FeeShort(base, 7n), { network: 'base', missing: 7n }],
  [
    'another sentence around it',
    new UserError('Nothing was swapped.', { cause: new FeeShort(base, 7n) }),
    { network: 'base', missing: 7n },
  ],
  ['a feature’s own words', new NoFeeCoin('You need SUI.', { network: 'sui' }), { network: 'sui' }],
  ['a node', new Error('Transfer: insufficient lamports 5, need 9'), { network: 'solana' }],
  ['an address whose fees the account doesn’t pay', new FeeShort(base, 7n, false), undefined],
  ['a balance that is too small', new Error('transfer amount exceeds balance'), undefined],
])('the missing coin, by %s', (_, error, need) => {
  expect(feeShortOn(error)).toEqual(need)
})
