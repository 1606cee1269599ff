// The last step of a build: the service worker learns which files there are, and is put beside them.
import { createHash } from 'node:crypto'
import { readdirSync, readFileSync, statSync } from 'node:fs'
import { join, resolve } from 'node:path'

import { build, type Plugin, type Rolldown } from 'vite'

/**
 * What is fetched ahead, by source file: the ways in, both homes, and what has to work without a network (an address, the
 * recovery phrase and what recognises one, the passwords, a payment for the relay). Everything else is cached on its first use. A script that didn't
 * come once stays away until the page loads anew, so what watches the rules is here, too.
 */
const OPENING = [
  /\/src\/(?:boot|app|simple|shell|mesh)\//,
  /\/src\/keyring\/client\/judgeText\.ts$/,
  /\/src\/settings\/SettingsPanel\.tsx$/,
  /\/src\/send\/(?:SendPanel|receive\/ReceivePanel|pending\/PendingStrip)\.tsx$/,
  /\/src\/defi\/positions\/NotInTotal\.tsx$/,
  /\/src\/orders\/(?:loop\/runOrdersLoop|engine\/ordersEngine)\.ts$/,
  /\/src\/portfolio\/(?:activity\/ActivityPanel\.tsx|load\/loadPortfolio\.ts)$/,
  /\/src\/passwords\/wallet\/PasswordsPanel\.tsx$/,
]
/** The same among workers and fonts, of which only the file names are known here. */
const OPENING_ASSETS =
  /\/(?:keyringWorker|isOwnSecret|passwordManagerKeys|sealedCache)-.*\.js$|latin-wght.*\.woff2$/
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
    generateBundle(_, bundle) {
      const isLoadedAlone = (id: string) => (this.getModuleInfo(id)?.dynamicImporters.length ?? 0) > 0
      first = openingFiles(bundle, isLoadedAlone)
    },
    writeBundle: async () => {
      await writeWorkers(folder, filesFor(folder, first))
    },
  }
}

/** The scripts with all that they import, and their styles and letters. */
function openingFiles(
  bundle: Rolldown.OutputBundle,
  isLoadedAlone: (module: string) => boolean,
): Set<string> {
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
        ? file.isEntry ||
          file.moduleIds.some((id) => isLoadedAlone(id) && OPENING.some((source) => source.test(id)))
        : OPENING_ASSETS.test(name) || isEvmSigner(name, file)
    if (opens) add(name)
  }
  return files
}

/** The key ring loads each family's signers on first use, and their files all have the same name. */
function isEvmSigner(name: string, { source }: Rolldown.OutputAsset): boolean {
  return /\/signers-.*\.js$/.test(name) && String(source).includes('signEvmTransaction')
}

function filesFor(folder: string, opening: ReadonlySet<string>) {
  const all = (readdirSync(folder, { recursive: true }) as string[])
    .map((name) => name.replaceAll('\\', '/'))
    .filter((name) => statSync(join(folder, name)).isFile() && !/^sw\b|\.zip$|\.map$/.test(name))
    .sort()
  const hash = createHash('sha256')
  const first: string[] = []
  const onUse: Record<string, string> = {}
  for (const name of all) {
    const digest = createHash('sha256')
      .update(readFileSync(join(folder, name)))
      .digest('hex')
      .slice(0, 16)
    hash.update(name).update(digest)
    // The host serves pages without their ending.
    const path = `/${name.replace(/(?:^|\/)index\.html$|\.html$/, '')}`
    if (opening.has(name) || name.endsWith('.html')) first.push(path)
    else onUse[path] = name.startsWith('assets/') ? '' : digest
  }
  return { id: hash.digest('hex').slice(0, 16), first, onUse }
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
