// The mission and the pitch load their scripts one by one, each from an address of its own: a page that misses one is whole.
import { readFileSync } from 'node:fs'
import { join } from 'node:path'

import { transformSync } from 'rolldown/utils'
import type { Plugin } from 'vite'

const ROOT = join(import.meta.dirname, '..')
const LIBRARY = ['gsap', 'ScrollTrigger', 'DrawSVGPlugin', 'SplitText'].map((name) => `${name}.min.js`)

function sourceOf(fileName: string): string | undefined {
  const name = /^\/?vendor\/(.+)$/.exec(fileName)?.[1] ?? ''
  if (LIBRARY.includes(name)) return readFileSync(join(ROOT, 'node_modules/gsap/dist', name), 'utf8')
  if (name !== 'deck-motion.js') return undefined
  const path = join(ROOT, 'pages/deckMotion.ts')
  return transformSync(path, readFileSync(path, 'utf8')).code
}

export const deckScripts: Plugin = {
  name: 'deck-scripts',
  configureServer: ({ middlewares }) => {
    middlewares.use((request, response, next) => {
      const source = sourceOf(request.url ?? '')
      if (source === undefined) return next()
      response.setHeader('content-type', 'text/javascript').end(source)
    })
  },
  generateBundle() {
    for (const name of [...LIBRARY, 'deck-motion.js']) {
      const fileName = `vendor/${name}`
      this.emitFile({ type: 'asset', fileName, source: sourceOf(fileName) ?? '' })
    }
  },
}
