import { expect, test } from 'vitest'

import { addressFault } from './addressFault.ts'

const GOOD = '0x5aAeb6053F3E94C9b9A09f33669435E7Ef1BeAed'

// Lowercase carries no checksum and passes. Changing only `Aed` to `aed` leaves mixed case whose
// checksum no longer fits, hence the typo text.
test.each([
  [GOOD, undefined],
  [GOOD.toLowerCase(), undefined],
  [GOOD.replace('Aed', 'aed'), 'A letter in this address is wrong or missing. Copy it once more.'],
  [GOOD.slice(1), 'Enter an address that begins with 0x.'],
  ['bob.eth', 'Enter an address that begins with 0x.'],
])('%s: %s', (address, fault) => {
  expect(addressFault(address)).toBe(fault)
})
