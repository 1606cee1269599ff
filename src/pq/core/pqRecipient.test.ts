/*
 * Checks pqRecipientFault with one table in which each fault has a row; the known addresses are
 * repeated digits, so none can match another.
 */
import { expect, test } from 'vitest'

import { pqRecipientFault } from './pqRecipient.ts'

/**
 * In mixed case, so it carries a checksum: changing the case of one letter makes it a typo.
 */
const FRIEND = '0x5aAeb6053F3E94C9b9A09f33669435E7Ef1BeAed'
const address = (digit: string) => `0x${digit.repeat(40)}`
const known = { own: address('1'), elsewhere: address('2'), sent: address('3') }

test.each([
  ['', undefined],
  [` ${FRIEND} `, undefined],
  [FRIEND.toLowerCase(), undefined],
  [`0x${FRIEND.slice(2).toUpperCase()}`, undefined],
  [FRIEND.replace('E7Ef', 'e7Ef'), 'typo'],
  [FRIEND.slice(0, -1), 'badAddress'],
  [address('0'), 'badAddress'],
  [address('1'), 'itself'],
  [address('2'), 'otherNetwork'],
  [address('3'), 'contract'],
])('“%s” is %s', (text, fault) => {
  expect(pqRecipientFault(text, known)).toBe(fault)
})
