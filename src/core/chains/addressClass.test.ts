import { expect, test } from 'vitest'

import { classifyAddress } from './addressClass.ts'

test.each([
  [' 0xab6Bae2Fc535d9A98bbBd1496534E964809c22e0 ', 'evm'],
  ['0Xab6Bae2Fc535d9A98bbBd1496534E964809c22e0', 'unknown'],
  ['0xab6Bae2Fc535d9A98bbBd1496534E964809c22e', 'unknown'],
  ['TKSjJna6FEpxb62yQKfVoZbZ7GiofWZRuP', 'unknown'],
  ['3ZfaRKTSsS9iAU9k7WqSibvqv28gRtXRxYBwt5KQPLZv', 'solana'],
  ['So11111111111111111111111111111111111111112', 'solana'],
  ['Alice.NEAR', 'near'],
  ['a-b_c.tg', 'near'],
  ['261593F6D771E4A04BA248CDC93B72D3CAB66155360E93E0CF979998DA7D90C1', 'near'],
  ['1111111111111111111111111111111111111111111111111111111111111111', 'near'],
  ['alice..near', 'unknown'],
  ['-alice.near', 'unknown'],
  ['alice.testnet', 'unknown'],
  ['near', 'unknown'],
  [`${'a'.repeat(60)}.near`, 'unknown'],
  ['', 'unknown'],
])('%j is %s', (text, family) => {
  expect(classifyAddress(text)).toBe(family)
})
