// The last step of a build: the service worker learns which files there are, and is put beside them.
import { createHash } from 'node:crypto'
import { readdirSync, readFileSync, statSync } from 'node:fs'
import { join, resolve } from 'node:path'

import { build, type Plugin, type Rolldown } from 'vite'

/** Screens that open the wallet and show what is in it. A panel is kept later. */
const OPENING = /\/src\/(?:app|simple)\//
const IMPORT = /(?:import|from)\s*["']\.\/([\w.-]+\.js)["']/g

export function offline(): Plugin {
  let folder = ''
  let first = new Set<string>()
  return {
    name: 'offline',
    apply: 'build',
    configResolved: ({ root, build }) => {
      folder = resolve(root, build.outDir)
    },
    generateBundle: (_, bundle) => {
      first = openingFiles(bundle)
    },
    writeBundle: async () => {
      await writeWorkers(folder, filesFor(folder, first))
    },
  }
}

/** The scripts with all that they import, and their styles and letters. */
function openingFiles(bundle: Rolldown.OutputBundle): Set<string> {
  const files = new Set<string>()
  const add = (name: string) => {
    const file = bundle[name]
    if (!file || files.has(name)) return
    files.add(name)
    if (file.type === 'chunk') {
      file.imports.forEach(add)
      file.viteMetadata?.importedCss.forEach(add)
    } else if (name.endsWith('.js')) {
      for (const [, next = ''] of String(file.source).matchAll(IMPORT)) add(`assets/${next}`)
    }
  }
  for (const [name, file] of Object.entries(bundle)) {
    const opens =
      file.type === 'chunk'
        ? file.isEntry || OPENING.test(file.facadeModuleId ?? '')
        : /keyringWorker-.*\.js$|latin-wght.*\.woff2$/.test(name)
    if (opens) add(name)
  }
  return files
}

function filesFor(folder: string, opening: ReadonlySet<string>) {
  const all = (readdirSync(folder, { recursive: true }) as string[])
    .map((name) => name.replaceAll('\\', '/'))
    .filter((name) => statSync(join(folder, name)).isFile() && !/^sw\b|\.zip$|\.map$/.test(name))
    .sort()
  const hash = createHash('sha256')
  for (const name of all) hash.update(name).update(readFileSync(join(folder, name)))
  const first: string[] = []
  const later: string[] = []
  const onUse: string[] = []
  for (const name of all) {
    // The host serves pages without their ending.
    const path = `/${name.replace(/(?:^|\/)index\.html$|\.html$/, '')}`
    if (opening.has(name) || name.endsWith('.html')) first.push(path)
    else if (/\.(?:js|css|woff2)$/.test(name)) later.push(path)
    else onUse.push(path)
  }
  return { id: hash.digest('hex').slice(0, 16), first, later, onUse }
}

async function writeWorkers(folder: string, known: object): Promise<void> {
  for (const [file, source] of [
    ['sw', 'serviceWorker'],
    ['sw-retire', 'retire'],
  ]) {
    await build({
      configFile: false,
      logLevel: 'warn',
      define: { BUILD: JSON.stringify(known) },
      build: {
        outDir: folder,
        emptyOutDir: false,
        copyPublicDir: false,
        target: 'es2023',
        rolldownOptions: {
          input: join(import.meta.dirname, `../src/sw/${source}.ts`),
          output: { format: 'iife', entryFileNames: `${file}.js` },
        },
      },
    })
  }
}
