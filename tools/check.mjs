// npm run check -- src/some/folder: types, lint, format, rooms and tests of one folder, in seconds.
import { existsSync } from 'node:fs'

import { checks } from './checks.mjs'
import { install, run } from './prepare.mjs'

const folder = process.argv[2]?.replace(/\/$/, '')
if (!folder) throw new Error('Name a folder: npm run check -- src/lib')
if (!existsSync('node_modules')) install()
const results = await Promise.all(
  Object.entries(checks).map(async ([name, check]) => ({ name, ...(await check(folder)) })),
)
for (const { name, ok, said } of results) {
  console.log(ok ? `${name}: fine` : `${name}:\n${said}`)
}
run('node_modules/vitest/vitest.mjs', ['run', '--passWithNoTests', '--project', '!e2e', `${folder}/`])
if (results.some(({ ok }) => !ok)) process.exit(1)
