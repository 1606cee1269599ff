import { existsSync, readFileSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'

/** What somebody who has never been here waits for, in kilobytes. */
const MOST_UNTIL_WELCOME = 130
/** The worker with the keys, before anything was asked of it. */
const MOST_OF_WORKER = 250
const IMPORT = /(?:import|from)\s*["']\.\/([\w.-]+\.js)["']/g

/** The names of all scripts that these load before they run. */
function reach(code, names, seen = new Set()) {
  for (const name of names) {
    if (seen.has(name) || !code.has(name)) continue
    seen.add(name)
    reach(
      code,
      [...code.get(name).matchAll(IMPORT)].map((found) => found[1]),
      seen,
    )
  }
  return seen
}

function scriptsOf(folder) {
  const assets = join(folder, 'assets')
  const names = readdirSync(assets).filter((name) => name.endsWith('.js'))
  const code = new Map(names.map((name) => [name, readFileSync(join(assets, name), 'utf8')]))
  const html = readFileSync(join(folder, 'index.html'), 'utf8')
  const first = reach(
    code,
    [...html.matchAll(/assets\/([\w.-]+\.js)/g)].map((found) => found[1]),
  )
  const screens = names.filter((name) => /^(?:Terms|Welcome)Screen-/.test(name))
  const worker = reach(
    code,
    names.filter((name) => name.startsWith('keyringWorker-')),
  )
  return { code, first, welcome: reach(code, [...first, ...screens]), worker }
}

/** What a new visitor needs before the ways in are there. */
export const scriptsUntilWelcome = (folder) => scriptsOf(folder).welcome

/**
 * Prints what a new visitor loads before the first screen, and what each lazily loaded piece adds to it. False when it
 * has become too much.
 */
export function printSizes(folder) {
  const { code, first, welcome, worker } = scriptsOf(folder)
  const kilobytes = (names) =>
    ([...names].reduce((sum, name) => sum + gzipSync(code.get(name)).length, 0) / 1000).toFixed(1)
  console.log(`first load: ${kilobytes(first)} kB gzip in ${first.size} files`)
  console.log(`up to the welcome screen: ${kilobytes(welcome)} kB, at most ${MOST_UNTIL_WELCOME}`)
  console.log(`the worker with the keys: ${kilobytes(worker)} kB, at most ${MOST_OF_WORKER}`)
  const rows = [...code.keys()]
    .filter((name) => !first.has(name))
    .map((name) => ({ name, adds: [...reach(code, [name])].filter((one) => !first.has(one)) }))
    .map(({ name, adds }) => ({ name, kB: Number(kilobytes(adds)) }))
    .sort((a, b) => b.kB - a.kB)
  for (const { name, kB } of rows.slice(0, 40)) console.log(`  + ${String(kB).padStart(6)}  ${name}`)
  return Number(kilobytes(welcome)) <= MOST_UNTIL_WELCOME && Number(kilobytes(worker)) <= MOST_OF_WORKER
}

if (process.argv[1]?.endsWith('size.mjs') && existsSync(process.argv[2] ?? '')) printSizes(process.argv[2])
