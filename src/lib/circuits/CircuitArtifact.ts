import type { CompiledCircuit } from '@noir-lang/noir_js'

/** A compiled circuit with its key, as `tools/circuits` builds it. */
export interface CircuitArtifact extends Pick<CompiledCircuit, 'abi' | 'bytecode'> {
  /** Its name in proofs and bundles. */
  readonly circuit: string
  readonly compilerVersion: string
  readonly proverVersion: string
  /** A day. */
  readonly builtAt: string
  readonly sourceHash: string
  readonly gates: number
  /** `gates`, rounded up to a power of two: how many points of the reference string proving takes. */
  readonly dyadicSize: number
  readonly vkHash: string
  /** The verification key in base64. */
  readonly vk: string
}
