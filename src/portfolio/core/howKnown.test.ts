import { expect, test } from 'vitest'

import { howKnown } from './howKnown.ts'
import type { Portfolio } from './portfolio.ts'

const portfolio = (changed: Partial<Portfolio>) =>
  ({ rows: [], chainErrors: [], ...changed }) as unknown as Portfolio

test.each([
  [undefined, 'reading'],
  [portfolio({ pendingChains: ['monad'] }), 'reading'],
  [portfolio({ chainErrors: [{ chainId: 'monad', error: '' }] }), 'unread'],
  [portfolio({ pendingChains: ['base'], chainErrors: [{ chainId: 'solana', error: '' }] }), 'known'],
])('an empty Monad of %j is %s', (read, known) => {
  expect(howKnown(read, ['monad'])).toBe(known)
})
