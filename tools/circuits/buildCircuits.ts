// Everything that circuit proofs need beside the app's scripts. Compiling and making the keys takes many seconds:
// `circuitFiles` keeps the result.
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { gunzipSync, gzipSync } from 'node:zlib'

import type { Barretenberg } from '@aztec/bb.js'
import { compile, createFileManager } from '@noir-lang/noir_wasm'

import type { CircuitArtifact } from '#lib/circuits/CircuitArtifact.ts'
import { HONK_SETTINGS as settings, type ReferenceString, startHonk } from '#lib/circuits/honkBackend.ts'

import {
  ceremonyG2,
  developmentProver,
  developmentString,
  developmentVerifier,
  pinnedAt,
} from './developmentSetup.ts'

/** The public profile has no way to a development string: it takes the ceremony's compressed points or nothing. */
export type Setup =
  | { readonly profile: 'local' }
  | { readonly profile: 'public'; readonly compressedPoints: Uint8Array }

export interface CircuitSource {
  /** What its artefact and the proofs call it. */
  readonly circuit: string
  readonly folder: string
  readonly sourceHash: string
}

/** Enough for every circuit. The library checks half of them at a time, so they come in two files. */
const POINTS = 2 ** 18
const quiet = () => undefined
const library = fileURLToPath(new URL('../browser/', import.meta.resolve('@aztec/bb.js')))

/** `write` stores a file and answers with its path. */
export async function buildCircuits(
  sources: readonly CircuitSource[],
  setup: Setup,
  versions: Pick<CircuitArtifact, 'compilerVersion' | 'proverVersion'>,
  write: (name: string, content: string | Uint8Array) => Promise<string>,
): Promise<void> {
  const isLocal = setup.profile === 'local'
  const points: ReferenceString = isLocal
    ? developmentString(POINTS)
    : { g1: setup.compressedPoints.subarray(0, POINTS * 32), count: POINTS, g2: ceremonyG2 }
  const code = async (name: string) => {
    const packed = await carriedCode(name)
    return isLocal ? gzipSync(developmentProver(gunzipSync(packed))) : packed
  }
  await write('prover.bin', await code('barretenberg'))
  const threaded = await write('prover-threads.bin', await code('barretenberg-threads'))

  const backend = await startHonk(threaded, points, 4)
  try {
    const half = points.g1.length / 2
    await write('points-1.bin', points.g1.subarray(0, half))
    await write('points-2.bin', points.g1.subarray(half))
    await write('verifier-points.bin', verifierPoints(await code('barretenberg'), points.g2))
    await write('g2.bin', points.g2)
    for (const source of sources) {
      const { facts, solidity } = await buildCircuit(backend, source)
      const { circuit, sourceHash } = source
      const builtAt = new Date().toISOString().slice(0, 10)
      const artifact: CircuitArtifact = { circuit, ...versions, builtAt, sourceHash, ...facts }
      await write(`${circuit}.json`, JSON.stringify(artifact))
      await write(`${circuit}.sol`, isLocal ? developmentVerifier(solidity) : solidity)
    }
  } finally {
    await backend.destroy()
  }
}

/** Checking a proof takes only the first two points. The code pins both, so they needn't come from a file. */
export function verifierPoints(code: Buffer, g2: Uint8Array): Uint8Array {
  const prover = gunzipSync(code)
  const second = pinnedAt(prover, g2) + 32
  const generator = Buffer.alloc(64)
  generator[31] = 1
  generator[63] = 2
  return Buffer.concat([generator, prover.subarray(second, second + 64)])
}

async function buildCircuit(backend: Barretenberg, { circuit: name, folder }: CircuitSource) {
  const { program } = await compile(createFileManager(folder), undefined, quiet, quiet)
  const circuit = { name, bytecode: gunzipSync(Buffer.from(program.bytecode, 'base64')) }
  const { bytes: verificationKey, hash } = await backend.circuitComputeVk({ circuit, settings })
  const size = await backend.circuitStats({
    circuit: { ...circuit, verificationKey },
    includeGatesPerOpcode: false,
    settings,
  })
  const { solidityCode } = await backend.circuitWriteSolidityVerifier({ verificationKey, settings })
  const facts = {
    gates: size.numGates,
    dyadicSize: size.numGatesDyadic,
    vkHash: `0x${Buffer.from(hash).toString('hex')}`,
    vk: Buffer.from(verificationKey).toString('base64'),
    abi: program.abi,
    bytecode: program.bytecode,
  } as const
  return { facts, solidity: solidityCode }
}

/** The library carries its compiled code as a data address inside a script, which the content policy forbids fetching. */
async function carriedCode(name: string): Promise<Buffer> {
  const script = await readFile(join(library, `barretenberg_wasm/fetch_code/browser/${name}.js`), 'utf8')
  const base64 = /data:application\/gzip;base64,([\w+/=]+)/.exec(script)?.[1]
  if (!base64) throw new Error('The prover carries its code in a new way.')
  return Buffer.from(base64, 'base64')
}
