// npm run check -- src/some/folder …: types, lint, format, rooms and tests of these folders. Only what fails is said whole.
import { existsSync } from 'node:fs'

import { checks } from './checks.mjs'
import { install, run } from './prepare.mjs'

const folders = process.argv.slice(2).map((folder) => folder.replace(/\/$/, ''))
if (folders.length === 0) throw new Error('Name a folder: npm run check -- src/lib')
if (!existsSync('node_modules')) install()
const results = await Promise.all(
  Object.entries(checks).map(async ([name, check]) => ({ name, ...(await check(...folders)) })),
)
for (const { name, ok, said, elsewhere } of results) {
  console.log(
    ok ? `${name}: fine${elsewhere ? `, with ${elsewhere} errors outside` : ''}` : `${name}:\n${said}`,
  )
}
run('node_modules/vitest/vitest.mjs', [
  'run',
  '--passWithNoTests',
  '--reporter=minimal',
  '--reporter=./tools/count-reporter.ts',
  '--project',
  '!e2e',
  ...folders,
])
if (results.some(({ ok }) => !ok)) process.exit(1)
