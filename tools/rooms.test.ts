import { expect, test } from 'vitest'

import { faults } from './rooms.ts'

const rooms = { order: ['lib', 'core', 'keyring', 'chains', 'swap', 'send'], workers: ['keyring/worker'] }

test.each([
  ['chains/a.ts', "import { b } from '#send/b.ts'", 'a later room'],
  ['chains/a.ts', "export { b } from '../send/b.ts'", 'a later room'],
  ['chains/a.ts', "import type { B } from '#send/b.ts'", 'a later room (type only)'],
  ['chains/a.ts', "const b = () => import('#send/b.ts')", 'a later room'],
  ['chains/a.ts', "import { b } from '#swap/core/b.ts'", 'a later room'],
  ['swap/core/a.ts', "import { b } from '#chains/b.ts'", 'core stays pure'],
  ['core/a.ts', "import { useState } from 'react'", 'no page library here'],
  ['keyring/worker/a.ts', "import { b } from '#keyring/client/b.ts'", 'workers know no page'],
  ['send/a.ts', "import { b } from '#world/b.ts'", 'shipped code imports no test code'],
  ['send/a.ts', "import { b } from '../../world/b.ts'", 'shipped code imports no test code'],
  ['send/a.ts', "import { b } from '#chains/testing/b.ts'", 'shipped code imports no test code'],
  ['send/a.ts', "const b = () => import('./fakeNode.ts')", 'shipped code imports no test code'],
  ['attic/a.ts', '', 'its room is not in rooms.json'],
])('%s may not say: %s', (file, text, fault) => {
  expect(faults(rooms, file, text)).toEqual([expect.stringContaining(fault)])
})

test.each([
  ['send/a.ts', "const b = () => import('#swap/core/b.ts')"],
  ['keyring/worker/a.ts', "import { b } from '#core/b.ts'"],
  ['send/a.test.ts', "import { b } from '#world/b.ts'"],
  ['send/testing/a.ts', "import { b } from '#chains/testing/b.ts'"],
])('%s may say: %s', (file, text) => {
  expect(faults(rooms, file, text)).toEqual([])
})
