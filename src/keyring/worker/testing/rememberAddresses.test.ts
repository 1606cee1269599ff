/*
 * Compares remembered addresses with freshly derived ones for two seeds.
 */
import { expect, test } from 'vitest'

import { hdAddresses } from '#keyring/core/hdAddresses.ts'

import { rememberAddresses } from './rememberAddresses.ts'

test('what is remembered is what would be derived, for each wallet and in any order', () => {
  const addresses = rememberAddresses()
  const [one, other] = [new Uint8Array(64).fill(1), new Uint8Array(64).fill(2)]
  // Index 0 is known beforehand, so the loop's first listing mixes a remembered address with a
  // missing one, in the other order.
  addresses(one, [0])
  for (const seed of [one, other]) {
    const listed = addresses(seed, [1, 0])
    expect([...listed]).toEqual([...hdAddresses(seed, [1, 0])])
  }
})
