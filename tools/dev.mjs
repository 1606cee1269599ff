// npm run dev: the local world behind a page that refreshes while you write.
import { endWithNpm } from './endWithNpm.mjs'
import { circuitSettings, install } from './prepare.mjs'

endWithNpm()
install()
process.env.VITE_PROFILE = 'local'
Object.assign(process.env, circuitSettings('local'))
// Imported dynamically, like the modules below: static imports would be evaluated before the
// settings above are in `process.env`.
await import('./typescript.mjs')
const { createWorld } = await import('#world/world.ts')
const { ALL_FEATURES } = await import('#world/features.ts')
const { createServer } = await import('vite')
const world = await createWorld({ with: ALL_FEATURES, onProblem: console.error })
const { origin } = await world.listen()
/**
 * With paths `a` and `b`, the pattern sends `/a`, `/a/x` and `/a?x` to the world, but leaves `/ab`
 * to Vite.
 */
const server = await createServer({
  server: { proxy: { [`^/(${world.paths.join('|')})([/?]|$)`]: { target: origin, ws: true } } },
})
await server.listen()
server.printUrls()
