// npm test: installs, builds and runs every check. The last line is "N passed, N failed, N skipped".
import { spawn } from 'node:child_process'
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

import { endWithNpm } from './endWithNpm.mjs'
import { install } from './prepare.mjs'

endWithNpm()
install()
const { ask, checks, deadCode } = await import('./checks.mjs')
const counts = { passed: 0, failed: 0, skipped: 0 }
/** Said again at the end, where a log that was cut short still has them. */
const failures = []
const home = mkdtempSync(join(tmpdir(), 'zelvar-test-'))
const app = join(home, 'app')
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => process.exit(1))
process.on('exit', () => {
  rmSync(home, { recursive: true, force: true })
  for (const failure of failures) console.log(`Failed: ${failure}`)
  console.log(`${counts.passed} passed, ${counts.failed} failed, ${counts.skipped} skipped`)
})

/** Everything that needs no running code, all at once. */
async function look() {
  const looks = {
    ...checks,
    'dead code': deadCode,
    build: () => ask('tools/build.mjs', app, 'local', '--strict'),
  }
  const results = await Promise.all(
    Object.entries(looks).map(async ([name, check]) => ({ name, ...(await check()) })),
  )
  for (const { name, ok, said } of results) {
    counts[ok ? 'passed' : 'failed']++
    if (!ok) failures.push(name)
    console.log(ok ? `${name}: fine` : `${name}:\n${said}`)
  }
}

/** One vitest run; its reporter leaves the counts in a file, because the journeys and the rest run apart. */
function tests(name, ...args) {
  const file = join(home, `${name}.json`)
  let isIdle = () => {}
  const idle = new Promise((resolve) => (isIdle = resolve))
  const ended = new Promise((resolve) => {
    const child = spawn(process.execPath, ['node_modules/vitest/vitest.mjs', 'run', ...args], {
      // The fourth tells it when we are gone.
      stdio: ['inherit', 'inherit', 'inherit', 'ipc'],
      env: { ...process.env, COUNTS_FILE: file, APP_FOLDER: app },
    })
    child.on('message', isIdle)
    child.on('close', (status) => {
      try {
        const run = JSON.parse(readFileSync(file, 'utf8'))
        for (const [kind, count] of Object.entries(run.counts)) counts[kind] += count
        failures.push(...run.failures)
      } catch {
        failures.push(`${name}: the run ended without a result`)
        counts.failed++
      }
      if (status !== 0) process.exitCode = 1
      isIdle()
      resolve()
    })
  })
  return { idle, ended }
}

// Neither waits for the other, and the checks alone would leave most cores idle.
const unit = tests('unit', '--project', '!e2e')
await Promise.all([look(), unit.idle])
if (existsSync(join(app, 'index.html'))) await tests('journeys', '--project', 'e2e').ended
await unit.ended
if (counts.failed > 0) process.exitCode = 1
