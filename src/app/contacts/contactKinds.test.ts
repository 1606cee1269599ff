import { expect, test } from 'vitest'

import { contactKindOf } from './contactKinds.ts'

test.each([
  ['0x71c7656ec7ab88b098defb751b7401b5f6d8976f', 'evm'],
  ['0x71C7656EC7ab88b098defB751B7401B5f6d8976F', 'evm'],
  // One letter in the wrong case: a typing mistake that the checksum shows.
  ['0x71c7656EC7ab88b098defB751B7401B5f6d8976F', undefined],
  ['7EcDhSYGxXyscszYEp35KHN8vvw3svAuLKTzXwCFLtV', 'solana'],
  ['bc1qw508d6qejxtdg4y5r3zarvary0c5xw7kv8f3t4', 'bitcoin'],
  ['D7wbmbjBWG5HPkT6d4gh6SdQPp6z25vcF2', 'dogecoin'],
  ['t1Hsc1LR8yKnbbe3twRp88p6vFfC5t7DLbs', 'zcash'],
  ['mira.eth', undefined],
])('%s is an address of %s', (address, kind) => {
  expect(contactKindOf(` ${address} `)).toBe(kind)
})
