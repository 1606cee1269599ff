// The pages beside the app: pages/terms.html is served as /terms.
import { readdirSync, readFileSync } from 'node:fs'
import { basename, join } from 'node:path'

import { build, type InlineConfig, type Plugin, type Rolldown } from 'vite'

const FOLDER = join(import.meta.dirname, '../pages')

const { VITE_PROFILE, VITE_MODEL_PINS, VITE_CIRCUITS } = process.env
const hasModels = VITE_PROFILE === 'local' || Boolean(VITE_MODEL_PINS)
/** A page is left out of a build that lacks what it runs. */
const isThere: Readonly<Record<string, boolean>> = {
  'agent-lite': hasModels,
  llmtest: hasModels,
  zkcheck: Boolean(VITE_CIRCUITS),
}

const names = readdirSync(FOLDER)
  .filter((file) => file.endsWith('.html'))
  .map((file) => basename(file, '.html'))
  .filter((name) => isThere[name] !== false)

const sources = names.map((name) => `pages/${name}.html`)
/** Those with a script to bundle. */
const scripted = sources.filter((source) =>
  /<script (?!vite-ignore)/.test(readFileSync(join(FOLDER, basename(source)), 'utf8')),
)

/** What several pages have in common stands once: for `<!-- part head -->` they get parts/head.html. */
export const pageParts: Plugin = {
  name: 'page-parts',
  transformIndexHtml: {
    order: 'pre',
    handler: (html) =>
      html.replace(/<!-- part (\w+) -->/g, (_, name: string) =>
        readFileSync(join(FOLDER, 'parts', `${name}.html`), 'utf8').trim(),
      ),
  },
}

/** `shared` gives the settings that the app is built with. */
export function pages(shared: () => InlineConfig): Plugin {
  return {
    name: 'pages',
    config: () => ({
      build: {
        rolldownOptions: {
          input: ['index.html', ...sources.filter((source) => !scripted.includes(source))],
        },
      },
    }),
    configureServer: ({ middlewares }) => {
      middlewares.use((request, _, next) => {
        const name = names.find((one) => request.url === `/${one}`)
        if (name) request.url = `/pages/${name}.html`
        next()
      })
    },
    generateBundle: {
      order: 'post',
      async handler(_, bundle) {
        for (const file of Object.values(bundle)) {
          if (file.fileName.startsWith('pages/')) file.fileName = served(file.fileName)
        }
        for (const file of await buildScripted(shared())) {
          const source = file.type === 'chunk' ? file.code : file.source
          if (!(file.fileName in bundle))
            this.emitFile({ type: 'asset', fileName: served(file.fileName), source })
        }
      },
    },
  }
}

const served = (fileName: string) => fileName.replace(/^pages\//, '')

/** Apart from the app: what a page shared with it would be cut out of its first load, into chunks that cost more. */
async function buildScripted(shared: InlineConfig): Promise<Rolldown.RolldownOutput['output'] | []> {
  if (scripted.length === 0) return []
  // These pages use only the CPU runtime, and the other one has megabytes.
  const rolldownOptions = { input: scripted, external: [/\/gpuRuntime\.ts$/] }
  const built = await build({
    ...shared,
    root: join(FOLDER, '..'),
    configFile: false,
    logLevel: 'error',
    build: { ...shared.build, write: false, rolldownOptions },
  })
  return (built as Rolldown.RolldownOutput).output
}
