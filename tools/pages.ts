// The pages beside the app: pages/terms.html is served as /terms.
import { readdirSync } from 'node:fs'
import { basename, join } from 'node:path'

import type { Plugin } from 'vite'

const FOLDER = join(import.meta.dirname, '../pages')

const names = readdirSync(FOLDER)
  .filter((file) => file.endsWith('.html'))
  .map((file) => basename(file, '.html'))

export function pages(): Plugin {
  return {
    name: 'pages',
    config: () => ({
      build: {
        rolldownOptions: {
          input: ['index.html', ...names.map((name) => `pages/${name}.html`)],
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
      handler: (_, bundle) => {
        for (const file of Object.values(bundle)) {
          if (file.fileName.startsWith('pages/')) file.fileName = basename(file.fileName)
        }
      },
    },
  }
}
