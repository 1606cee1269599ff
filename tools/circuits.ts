// Serves the circuits and their prover beside the app, as /circuits/…. `prepare.mjs` says where they lie.
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'

import type { Plugin } from 'vite'

const folder = process.env['CIRCUITS_FOLDER']

/** The Solidity verifiers are for the local world. */
const names = folder ? readdirSync(folder).filter((name) => !name.endsWith('.sol')) : []

export const circuits: Plugin = {
  name: 'circuits',
  configureServer: ({ middlewares }) => {
    middlewares.use('/circuits/', (request, response, next) => {
      const name = names.find((one) => request.url === `/${one}`)
      if (folder && name) response.end(readFileSync(join(folder, name)))
      else next()
    })
  },
  generateBundle() {
    for (const name of names)
      this.emitFile({
        type: 'asset',
        fileName: `circuits/${name}`,
        source: readFileSync(join(folder ?? '', name)),
      })
  },
}

/** The prover's library carries its code twice more, in scripts of 4 MB that are never run: ours lies in /circuits/. */
export const withoutCarriedCode: Plugin = {
  name: 'without-carried-code',
  enforce: 'pre',
  load: (id) => (/fetch_code\/browser\/barretenberg(?:-threads)?\.js$/.test(id) ? "export default ''" : null),
}
