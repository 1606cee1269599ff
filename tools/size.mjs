import { existsSync, readFileSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'

/** What somebody who has never been here waits for, in kilobytes. */
const MOST_UNTIL_WELCOME = 130
const IMPORT = /(?:import|from)\s*["']\.\/([\w.-]+\.js)["']/g

/**
 * Prints what a new visitor loads before the first screen, and what each lazily loaded piece adds to it. False when it
 * has become too much.
 */
export function printSizes(folder) {
  const assets = join(folder, 'assets')
  const html = readFileSync(join(folder, 'index.html'), 'utf8')
  const code = new Map(
    readdirSync(assets)
      .filter((name) => name.endsWith('.js'))
      .map((name) => [name, readFileSync(join(assets, name), 'utf8')]),
  )
  const kilobytes = (names) =>
    ([...names].reduce((sum, name) => sum + gzipSync(code.get(name)).length, 0) / 1000).toFixed(1)
  const reach = (names, seen = new Set()) => {
    for (const name of names) {
      if (seen.has(name) || !code.has(name)) continue
      seen.add(name)
      reach(
        [...code.get(name).matchAll(IMPORT)].map((found) => found[1]),
        seen,
      )
    }
    return seen
  }
  const first = reach([...html.matchAll(/assets\/([\w.-]+\.js)/g)].map((found) => found[1]))
  console.log(`first load: ${kilobytes(first)} kB gzip in ${first.size} files`)
  const welcome = reach([
    ...first,
    ...[...code.keys()].filter((name) => /^(?:Terms|Welcome)Screen-/.test(name)),
  ])
  console.log(`up to the welcome screen: ${kilobytes(welcome)} kB, at most ${MOST_UNTIL_WELCOME}`)
  const rows = [...code.keys()]
    .filter((name) => !first.has(name))
    .map((name) => ({ name, adds: [...reach([name])].filter((one) => !first.has(one)) }))
    .map(({ name, adds }) => ({ name, kB: Number(kilobytes(adds)) }))
    .sort((a, b) => b.kB - a.kB)
  for (const { name, kB } of rows.slice(0, 40)) console.log(`  + ${String(kB).padStart(6)}  ${name}`)
  return Number(kilobytes(welcome)) <= MOST_UNTIL_WELCOME
}

if (process.argv[1]?.endsWith('size.mjs') && existsSync(process.argv[2] ?? '')) printSizes(process.argv[2])
