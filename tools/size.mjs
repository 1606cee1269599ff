import { readFileSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'

const HOME = ['LockScreen', 'OpenWallet', 'keepOutsideData']
/** The most script, in kB gzip, that has to load before a screen is there: the first load and these chunks. */
const BUDGETS = {
  welcome: { most: 130, chunks: ['TermsScreen', 'WelcomeScreen'] },
  'simple home': { most: 270, chunks: [...HOME, 'SimpleApp'] },
  'power home': { most: 340, chunks: [...HOME, 'PowerShell'] },
}
/** The signing worker, before anything was asked of it. */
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
  const named = (chunk) => {
    const found = names.filter((name) => name.startsWith(`${chunk}-`))
    // A renamed screen would otherwise slip out of its budget.
    if (found.length === 0) throw new Error(`The build has no chunk ${chunk}, which tools/size.mjs measures.`)
    return found
  }
  const until = ({ chunks }) => reach(code, [...first, ...chunks.flatMap(named)])
  return { code, first, until, worker: reach(code, named('keyringWorker')) }
}

/** What a new visitor needs before the ways in are there. */
export const scriptsUntilWelcome = (folder) => scriptsOf(folder).until(BUDGETS.welcome)

/** Prints each budget, and the largest chunks outside them. Returns the budgets that are exceeded. */
export function printSizes(folder) {
  const { code, first, until, worker } = scriptsOf(folder)
  const sizes = new Map([...code].map(([name, text]) => [name, gzipSync(text).length / 1000]))
  const sum = (names) => [...names].reduce((all, name) => all + sizes.get(name), 0)
  const bySize = (names) => [...names].toSorted((a, b) => sizes.get(b) - sizes.get(a))
  const list = (names) =>
    bySize(names)
      .slice(0, 12)
      .map((name) => `${name} ${sizes.get(name).toFixed(1)}`)
      .join(', ')
  const rows = [
    ...Object.entries(BUDGETS).map(([what, budget]) => ({ what, most: budget.most, names: until(budget) })),
    { what: 'signing worker', most: MOST_OF_WORKER, names: worker },
  ]
  console.log(`first load: ${sum(first).toFixed(1)} kB gzip`)
  for (const { what, most, names } of rows)
    console.log(`${what}: ${sum(names).toFixed(1)} kB, at most ${most}`)
  const counted = new Set(rows.flatMap(({ names }) => [...names]))
  console.log(`largest other chunks: ${list([...code.keys()].filter((name) => !counted.has(name)))}`)
  return rows
    .filter(({ most, names }) => sum(names) > most)
    .map(
      ({ what, most, names }) =>
        `${what} is ${(sum(names) - most).toFixed(1)} kB over its budget: ${list(names)}`,
    )
}
