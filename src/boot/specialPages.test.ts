import { expect, test } from 'vitest'

import { atPath, specialPageAt } from './specialPages.ts'

test.each([
  ['/verify', true],
  ['/verify/', true],
  ['/verify//?id=3#top', true],
  ['/verify/3', false],
  ['/', false],
  ['/VERIFY', false],
])('%s', (address, found) => {
  const page = { isAt: atPath('/verify'), Page: () => null }
  expect(specialPageAt(new URL(address, 'https://zelvar.test'), [page])).toBe(found ? page : undefined)
})
