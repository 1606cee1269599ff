/*
 * Makes the circuit files at most once per state of their inputs. Hashes of the circuit folders,
 * two package versions, the building code and the profile's points form one key, which names a
 * folder in the cache. If that folder exists it is returned unread; otherwise the build fills a
 * draft beside it, which takes the final name only when complete.
 */
import { createHash } from 'node:crypto'
import { existsSync } from 'node:fs'
import { mkdir, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { join, relative } from 'node:path'

import type { CircuitSource, Setup } from './buildCircuits.ts'

const ROOT = join(import.meta.dirname, '../..')
const CACHE = join(ROOT, 'node_modules/.cache/circuits')

const CIRCUITS = {
  'zelvar-receipt-disclose-v1': 'src/receipts/proofs/circuit',
  'zelvar-confidential-update-v1': 'src/privacy/circuits/v1/circuit',
  'zelvar-confidential-update-v2': 'src/privacy/circuits/v2/circuit',
}
/** What else decides the result. */
const MAKERS = ['tools/circuits', 'src/lib/circuits/honkBackend.ts']

/** The folder with all that `buildCircuits` makes, once for every state of the sources. */
export async function circuitFiles(setup: Setup): Promise<string> {
  const sources = await Promise.all(
    Object.entries(CIRCUITS).map(async ([circuit, path]): Promise<CircuitSource> => {
      const folder = join(ROOT, path)
      return { circuit, folder, sourceHash: `0x${await hashOf(folder)}` }
    }),
  )
  const versions = {
    compilerVersion: await versionOf('@noir-lang/noir_wasm'),
    proverVersion: await versionOf('@aztec/bb.js'),
  }
  const makers = await Promise.all(MAKERS.map((path) => hashOf(join(ROOT, path))))
  // Locally a fixed word is enough: the code that computes the development points lies in
  // `tools/circuits`, which `makers` already covers.
  const points = setup.profile === 'public' ? sha256(setup.compressedPoints) : 'local'
  const key = sha256(JSON.stringify([sources.map(({ sourceHash }) => sourceHash), versions, makers, points]))
  const folder = join(CACHE, key)
  // Existence alone proves a finished build, because a draft gets this name only after
  // `buildCircuits` has resolved.
  if (existsSync(folder)) return folder

  // Loaded only now: most runs find everything in place.
  const { buildCircuits } = await import('./buildCircuits.ts')
  // The random suffix keeps simultaneous builds out of each other's drafts.
  const draft = `${folder}.${crypto.randomUUID()}`
  await mkdir(draft, { recursive: true })
  try {
    await buildCircuits(sources, setup, versions, async (name, content) => {
      const path = join(draft, name)
      await writeFile(path, content)
      return path
    })
    // Another build may have been faster.
    if (!existsSync(folder)) await rename(draft, folder)
  } finally {
    // After a rename nothing is left at this path, and `force` accepts that; a failed or slower
    // build loses its draft here.
    await rm(draft, { recursive: true, force: true })
  }
  return folder
}

async function versionOf(name: string): Promise<string> {
  const text = await readFile(join(ROOT, 'node_modules', name, 'package.json'), 'utf8')
  return (JSON.parse(text) as { version: string }).version
}

/** Hashes a file, or all files under a folder with their names. */
async function hashOf(path: string): Promise<string> {
  const files = path.endsWith('.ts') ? [path] : await filesUnder(path)
  // The path relative to the root counts too, so renaming a file changes the hash but moving the
  // checkout doesn't.
  const parts = await Promise.all(
    files.map(async (file) => `${relative(ROOT, file)}\n${sha256(await readFile(file))}`),
  )
  return sha256(parts.join('\n'))
}

async function filesUnder(folder: string): Promise<string[]> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true })
  // Tests don't affect the result. Sorting makes the hash independent of the order in which the
  // folder is read.
  return entries
    .filter((entry) => entry.isFile() && !entry.name.endsWith('.test.ts'))
    .map((entry) => join(entry.parentPath, entry.name))
    .toSorted()
}

const sha256 = (data: string | Uint8Array) => createHash('sha256').update(data).digest('hex')
