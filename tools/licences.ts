// Publishes the licences of the packages that are in the build, as /licences.txt.
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'

import type { Plugin } from 'vite'

const FILE = 'licences.txt'
const FOLDER = /^(?:.*\/)?node_modules\/(?:@[^/]+\/)?[^/]+(?=\/)/

/** Folders of packages. The scripts of workers are built before the page that starts them is written. */
const packages = new Set<string>()

function note(path: string): void {
  const folder = FOLDER.exec(path.replaceAll('\\', '/').replace(/^\0|\?.*$/g, ''))?.[0]
  if (folder && existsSync(join(folder, 'package.json'))) packages.add(folder)
}

/** For workers, which are built apart. */
export const licencesOfWorkers: Plugin = {
  name: 'licences-of-workers',
  apply: 'build',
  buildEnd() {
    for (const id of this.getModuleIds()) note(id)
  },
}

export const licences: Plugin = {
  name: 'licences',
  apply: 'build',
  generateBundle(_, bundle) {
    for (const id of this.getModuleIds()) note(id)
    for (const file of Object.values(bundle)) if (file.type === 'asset') file.originalFileNames.forEach(note)
    const source = [...new Set([...packages].map(entry))].toSorted().join(`\n\n${'-'.repeat(72)}\n\n`)
    this.emitFile({ type: 'asset', fileName: FILE, source })
  },
}

function entry(folder: string): string {
  const { name, version, license } = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8')) as Record<
    string,
    string | undefined
  >
  const texts = readdirSync(folder)
    .filter((file) => /^(?:licen[cs]e|copying|notice|ofl)(?:\.\w+)?$/i.test(file))
    .map((file) => readFileSync(join(folder, file), 'utf8').trim())
  const kind = license ?? (texts.length > 0 ? 'see below' : 'names no licence')
  return [`${name} ${version}: ${kind}`, ...texts].join('\n\n')
}
