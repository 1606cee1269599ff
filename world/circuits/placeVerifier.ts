import { readFile } from 'node:fs/promises'
import { join } from 'node:path'

import type { Address } from 'viem'

import { circuitFiles } from '#tools/circuits/circuitFiles.ts'
import { writtenContract } from '#world/contracts/compile.ts'
import type { Engine } from '#world/evm/engine.ts'
import { type Placed, addressFor, place } from '#world/evm/place.ts'

const LIBRARIES = ['RelationsLib', 'ZKTranscriptLib']

/** Takes proofs under the development string only. `verify(bytes proof, bytes32[] publicInputs)` reverts on a bad one. */
export async function placeVerifier(engine: Engine, circuit: string, address: Address): Promise<Placed> {
  const content = await readFile(join(await circuitFiles({ profile: 'local' }), `${circuit}.sol`), 'utf8')
  // Each circuit's own: their sizes are compiled in.
  const libraries = Object.fromEntries(LIBRARIES.map((name) => [name, addressFor(`${circuit}/${name}`)]))
  for (const [name, at] of Object.entries(libraries))
    await place(engine, at, writtenContract(content, name, libraries))
  return place(engine, address, writtenContract(content, 'HonkVerifier', libraries))
}
