/*
 * Reads source text from the gallery's entry file onwards, import by import, and fails with the
 * names of the kit's .tsx files it didn't reach.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'

import { expect, test } from 'vitest'

const KIT = 'src/app/ui'

test('every part of the kit stands on a board', () => {
  const seen = new Set<string>()
  const visit = (file: string) => {
    // Marking a file before its imports are followed ends circles. A package name is joined to the
    // folder like a relative path, and drops out here because no such file exists.
    if (seen.has(file) || !file.startsWith(KIT) || !existsSync(file)) return
    seen.add(file)
    for (const [, path = ''] of readFileSync(file, 'utf8').matchAll(/(?:from|import\() ?'(.+?)'/g))
      visit(path.startsWith('#') ? path.replace('#', 'src/') : join(dirname(file), path))
  }
  visit(`${KIT}/gallery/main.tsx`)
  const parts = ['', 'trade', 'talk']
    .flatMap((folder) => readdirSync(join(KIT, folder)).map((name) => join(folder, name)))
    .filter((name) => name.endsWith('.tsx') && !name.endsWith('.test.tsx'))
  expect(parts.filter((name) => !seen.has(join(KIT, name)))).toEqual([])
})
