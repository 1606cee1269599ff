// Makes the browser extension of a built site: the same files, a manifest and three scripts.
import { readdir, readFile, rename, writeFile } from 'node:fs/promises'
import { join, relative, sep } from 'node:path'
import { promisify } from 'node:util'

import { zip } from 'fflate'
import { type Rolldown, build } from 'vite'

export interface ExtensionOptions {
  /** The folder of the built site. */
  site: string
  profile: string
  /** Where the site and its backend are served. */
  origin: string
  /** ISO 8601, in UTC, as under "About". */
  builtAt: string
}

const ROOT = join(import.meta.dirname, '..')
const PACKAGE = 'zelvar-extension.zip'
const SCRIPTS = { background: 'background/background', bridge: 'inpage/bridge', provider: 'inpage/provider' }
/** An extension has no use for them. */
const LEFT_OUT = /^(?:\.|sw(?:-retire)?\.js$|zelvar-extension\.zip)/

/** Writes the package beside the app, where the app offers it. */
export async function packExtension(options: ExtensionOptions): Promise<void> {
  const target = join(options.site, PACKAGE)
  const files = Object.fromEntries(await extensionFiles(options))
  await writeFile(`${target}.draft`, await promisify<typeof files, Uint8Array>(zip)(files))
  await rename(`${target}.draft`, target)
}

/** The content of the package, by path. */
export async function extensionFiles(options: ExtensionOptions): Promise<Map<string, Uint8Array>> {
  const { site, profile, origin, builtAt } = options
  const files = new Map<string, Uint8Array>()
  for (const entry of await readdir(site, { recursive: true, withFileTypes: true })) {
    const file = join(entry.parentPath, entry.name)
    const path = relative(site, file).replaceAll(sep, '/')
    if (entry.isFile() && !LEFT_OUT.test(path)) files.set(path, await readFile(file))
  }
  const put = (path: string, text: string) => files.set(path, Buffer.from(text))
  if (profile === 'local') put('index.html', inWorld(String(files.get('index.html')), origin))
  for (const name of ['background', 'bridge', 'provider'] as const)
    put(`${name}.js`, await extensionScript(name, options))
  const localHosts = profile === 'local' ? [`${origin}/*`] : []
  put('manifest.json', JSON.stringify(manifest(versionOf(builtAt), localHosts), null, 2))
  return files
}

/** Content scripts can't import, so each script is built as one file. */
export async function extensionScript(
  name: keyof typeof SCRIPTS,
  { profile, origin }: Pick<ExtensionOptions, 'profile' | 'origin'>,
): Promise<string> {
  const built = await build({
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    define: {
      'import.meta.env.VITE_PROFILE': JSON.stringify(profile),
      'import.meta.env.VITE_APP_ORIGIN': JSON.stringify(origin),
    },
    build: {
      write: false,
      target: 'es2023',
      lib: { entry: join(ROOT, `src/extension/${SCRIPTS[name]}.ts`), name, formats: ['iife'] },
    },
  })
  return (built as Rolldown.RolldownOutput[]).map(({ output }) => output[0].code).join('')
}

/** The page learns the world's address and may reach it without TLS. */
function inWorld(html: string, origin: string): string {
  return html
    .replace('connect-src ', `connect-src ${origin} ${origin.replace('http', 'ws')} `)
    .replace('img-src ', `img-src ${origin} `)
    .replace('<head>', `<head><meta name="app-origin" content="${origin}">`)
}

/** As browsers want it: up to four numbers, higher ones for a later build. */
function versionOf(builtAt: string): string {
  const [year, month, day, hour, minute] = (builtAt.match(/\d+/g) ?? []).map(Number)
  return [year, month, day, Number(hour) * 100 + Number(minute)].join('.')
}

function manifest(version: string, localHosts: string[]) {
  const matches = ['https://*/*', ...localHosts]
  const icons = { 128: 'icons/app-512.png' }
  return {
    manifest_version: 3,
    name: 'ZELVAR',
    description: 'One recovery phrase, every chain. Shows what a site asks before anything is signed.',
    version,
    minimum_chrome_version: '120',
    icons,
    action: { default_title: 'ZELVAR', default_icon: icons },
    background: { service_worker: 'background.js' },
    // Top frames only: a frame would ask under a name that the address bar doesn't show.
    content_scripts: [
      { matches, js: ['bridge.js'], run_at: 'document_start' },
      { matches, js: ['provider.js'], run_at: 'document_start', world: 'MAIN' },
    ],
    permissions: ['storage', 'unlimitedStorage'],
    // To find a site's tabs, and to reach nodes and services that send no CORS headers.
    host_permissions: matches,
    content_security_policy: { extension_pages: "script-src 'self' 'wasm-unsafe-eval'; object-src 'none'" },
  }
}
