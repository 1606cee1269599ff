// npm test: installs, builds and runs every check. The last line is "N passed, N failed, N skipped".
import { spawn } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

import { build, install } from './prepare.mjs'

install()
const { checks, deadCode } = await import('./checks.mjs')
const counts = { passed: 0, failed: 0, skipped: 0 }
const home = mkdtempSync(join(tmpdir(), 'zelvar-test-'))
process.on('exit', () => {
  rmSync(home, { recursive: true, force: true })
  console.log(`${counts.passed} passed, ${counts.failed} failed, ${counts.skipped} skipped`)
})

/** One vitest run; its reporter leaves the counts in a file, because the journeys and the rest run apart. */
function tests(name, ...args) {
  const file = join(home, `${name}.json`)
  return new Promise((resolve) => {
    const child = spawn(process.execPath, ['node_modules/vitest/vitest.mjs', 'run', ...args], {
      stdio: 'inherit',
      env: { ...process.env, COUNTS_FILE: file, APP_FOLDER: join(home, 'app') },
    })
    child.on('close', (status) => {
      try {
        for (const [kind, count] of Object.entries(JSON.parse(readFileSync(file, 'utf8'))))
          counts[kind] += count
      } catch {
        counts.failed++
      }
      if (status !== 0) process.exitCode = 1
      resolve()
    })
  })
}

async function read() {
  for (const [name, check] of Object.entries({ ...checks, 'dead code': deadCode })) {
    const { ok, said } = await check()
    counts[ok ? 'passed' : 'failed']++
    console.log(ok ? `${name}: fine` : `${name}:\n${said}`)
    if (!ok) process.exitCode = 1
  }
}

await read()
await tests('unit', '--project', '!e2e')
build(join(home, 'app'), 'local')
await tests('journeys', '--project', 'e2e')
