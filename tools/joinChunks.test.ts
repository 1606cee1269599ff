/*
 * Feeds small import graphs to `joined` and checks whether the chunks `one` and `other` end up
 * under the same file name.
 */
import { expect, test } from 'vitest'

import { joined, type Chunk } from './joinChunks.ts'

/** Names with a capital are screens, which are loaded by themselves. */
const chunk = ([name, size, ...imports]: readonly [string, number, ...string[]]): Chunk => {
  // `joined` recognises the opening screens by the end of a module's path, so `main` needs a real
  // one.
  const id = name === 'main' ? '/src/boot/main.tsx' : name
  return {
    name,
    fileName: `${name}.js`,
    imports: imports.map((other) => `${other}.js`),
    isEntry: name === 'main',
    isDynamicEntry: /^[A-Z]/.test(name),
    moduleIds: [id],
    modules: { [id]: { renderedLength: size } },
  }
}

// Gains by case: 60,000 for two shared screens; 30,000 - 90,000 when Swap would load `one` for
// nothing; 29,910 in the third, where only the circle through Between prevents joining; below zero
// without a common user.
test.each([
  [
    'are joined when the same screens need them',
    true,
    [
      ['Send', 900, 'one', 'other'],
      ['Swap', 900, 'one', 'other'],
    ],
  ],
  [
    'stay apart when a screen would load much for nothing',
    false,
    [
      ['Send', 900, 'one', 'other'],
      ['Swap', 900, 'other'],
    ],
  ],
  [
    'stay apart when they would need each other through a third',
    false,
    [
      ['Send', 900, 'one', 'other'],
      ['Between', 900, 'other'],
      ['one', 90, 'Between'],
    ],
  ],
  [
    'stay apart when the first screen needs only one',
    false,
    [
      ['main', 900, 'one'],
      ['Send', 900, 'one', 'other'],
    ],
  ],
] as const)('two files %s', (_, together, chunks) => {
  // Default sizes come last and the list is reversed, so a case's own `one` replaces the default
  // in the map.
  const all = [...chunks, ['one', 90_000], ['other', 90]] as const
  const files = joined([...new Map(all.toReversed().map((one) => [one[0], one])).values()].map(chunk))
  expect(files.get('one') === files.get('other')).toBe(together)
})
