import { readdirSync, readFileSync } from 'node:fs'

import { expect, test } from 'vitest'

test('a rule that scrolls names both directions', () => {
  // With only one named, the other scrolls too: in Safari a sheet could be dragged sideways by the padding beside its bar.
  // No journey sees it, because Chromium doesn't count that padding.
  const styles = readdirSync('src', { recursive: true, encoding: 'utf8' }).filter((name) =>
    name.endsWith('.css'),
  )
  const halves = styles.flatMap((name) =>
    (readFileSync(`src/${name}`, 'utf8').match(/overflow-[xy]: (?:auto|scroll)/g) ?? []).map(
      (rule) => `${name}: ${rule}`,
    ),
  )
  expect(styles.length).toBeGreaterThan(0)
  expect(halves).toEqual([])
})
