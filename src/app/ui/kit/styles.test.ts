import { readdirSync, readFileSync } from 'node:fs'

import { expect, test } from 'vitest'

const styles = readdirSync('src', { recursive: true, encoding: 'utf8' }).filter((name) =>
  name.endsWith('.css'),
)
const found = (rule: RegExp) =>
  styles.flatMap((name) =>
    (readFileSync(`src/${name}`, 'utf8').match(rule) ?? []).map((match) => ({ name, match })),
  )

test('a rule that scrolls names both directions', () => {
  // With only one named, the other scrolls too: in Safari a sheet could be dragged sideways by the padding beside its bar.
  // No journey sees it, because Chromium doesn't count that padding.
  expect(found(/overflow-[xy]: (?:auto|scroll)/g)).toEqual([])
})

test('no two animations share a name', () => {
  // The later one wins everywhere: sheets once flew off the screen like the sparks behind them.
  const names = found(/@keyframes [\w-]+/g).map(({ match }) => match)
  expect(names.length).toBeGreaterThan(0)
  expect(names.filter((name, at) => names.indexOf(name) !== at)).toEqual([])
})
