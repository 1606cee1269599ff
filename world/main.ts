// Runs the local world until it is ended: node … world/main.ts [--port 4173] [--dist dist/local]
import { parseArgs } from 'node:util'

import { ALL_FEATURES } from './features.ts'
import { createWorld } from './world.ts'

const { values } = parseArgs({ options: { port: { type: 'string' }, dist: { type: 'string' } } })
const world = await createWorld({ with: ALL_FEATURES, onProblem: console.error })
const dist = values.dist ? { dist: values.dist } : {}
const port = values.port ?? process.env['WORLD_PORT']
// A browser keeps a wallet by its address, port included: the usual one brings yesterday's wallet back.
export const { origin } = port
  ? await world.listen({ ...dist, port: Number(port) })
  : await world.listen({ ...dist, port: 4400 }).catch(() => world.listen(dist))
const seconds = (performance.now() / 1_000).toFixed(1)
console.log(
  `ZELVAR opens at ${origin} (after ${seconds} s)\nChains begin anew with every start. Test money for any address: ${origin}/world`,
)
