import { readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'

import { expect, test } from 'vitest'

const STATIC_IMPORT = /^(?:import|export) (?!type )[^']*from '([#.][^']+\.tsx?)'/gm

/** The source files that load with this one. */
function loadedWith(file: string, seen = new Set<string>()): Set<string> {
  if (seen.has(file)) return seen
  seen.add(file)
  for (const [, name = ''] of readFileSync(file, 'utf8').matchAll(STATIC_IMPORT))
    loadedWith(name.startsWith('#') ? join('src', name.slice(1)) : join(dirname(file), name), seen)
  return seen
}

test('the pending strip follows swaps without loading the executor or a provider', () => {
  const files = ['PendingStrip', 'PendingRoutes'].flatMap((name) => [
    ...loadedWith(`src/send/pending/${name}.tsx`),
  ])
  expect(files).toContain('src/swap/execute/routeRuns.ts')
  expect(files.filter((file) => /swap\/providers\/|executeQuote|RoutingEngine/.test(file))).toEqual([])
})
