// UltraHonk, as the page's worker, the build and the tests run it. Nothing here reaches another host: by itself the
// library would download a reference string, and start a native program under Node.

import { BackendType, Barretenberg } from '@aztec/bb.js'

import { gunzip } from './gunzip.ts'

/** The public points that proofs are made and checked with. Their secret must be known to nobody. */
export interface ReferenceString {
  /** Points of the first group: compressed ones (32 bytes) are all checked by the library, plain ones (64) only twice. */
  readonly g1: Uint8Array
  readonly count: number
  readonly g2: Uint8Array
}

export interface HonkProof {
  readonly proof: Uint8Array[]
  readonly publicInputs: Uint8Array[]
}

/** The Solidity verifiers are made for exactly these. */
export const HONK_SETTINGS = {
  ipaAccumulation: false,
  oracleHashType: 'keccak',
  disableZk: false,
  optimizedSolidityVerifier: false,
} as const

/** Computes on the calling thread, with helpers beside it where memory can be shared. End it with `destroy`. */
export async function startHonk(
  codePath: string,
  { g1, count, g2 }: ReferenceString,
  threads: number,
): Promise<Barretenberg> {
  const backend = await Barretenberg.new({
    backend: BackendType.Wasm,
    wasmPath: codePath,
    threads,
    skipSrsInit: true,
  })
  try {
    await backend.srsInitSrs({ pointsBuf: g1, numPoints: count, g2Point: g2 })
    return backend
  } catch (error) {
    await backend.destroy()
    throw error
  }
}

export async function proveHonk(
  backend: Barretenberg,
  circuit: { name: string; bytecode: Uint8Array; verificationKey: Uint8Array },
  packedWitness: Uint8Array,
): Promise<HonkProof> {
  return backend.circuitProve({ circuit, witness: await gunzip(packedWitness), settings: HONK_SETTINGS })
}

/** The library throws on some bad proofs and answers false to others. */
export async function verifyHonk(
  backend: Barretenberg,
  verificationKey: Uint8Array,
  { proof, publicInputs }: HonkProof,
): Promise<boolean> {
  try {
    const checked = { verificationKey, proof, publicInputs, settings: HONK_SETTINGS }
    return (await backend.circuitVerify(checked)).verified
  } catch {
    return false
  }
}
