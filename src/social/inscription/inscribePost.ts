import type { SendOptions } from '#social/personas/sendAsPersona.ts'
import type { Persona } from '#social/personas/Persona.ts'
import type { Done, Failure } from '#lib/outcome.ts'
import type { Hex } from '#lib/encoding/hex.ts'

export interface InscribeProgress {
  readonly stage: 'preparing' | 'chunk' | 'sealing' | 'done'
  /** Chunks on chain. */
  readonly done: number
  readonly total: number
}

export interface InscribeOptions extends SendOptions {
  /** `KIND_POST` by default. */
  readonly kind?: number
  /** What it hangs off; by default nothing. */
  readonly ref?: Hex
  readonly onStage?: (progress: InscribeProgress) => void
  /** Pauses between two chunks: the same blob goes on later. */
  readonly signal?: AbortSignal
}

export interface Inscribed {
  readonly id: Hex
  readonly root: Hex
  /** The hashes of this run's transactions, in the order sent. */
  readonly txs: readonly Hex[]
  readonly chunks: number
  readonly size: number
}

/** "partial" when some chunks are on chain: `resume` and a new call with the same blob both go on from there. */
export type InscribeOutcome = Done<Inscribed> | Failure<Done<Inscribed>>

/** Never throws. An exact repetition ends as "unsent" with the code "already-inscribed". */
export async function inscribePost(
  persona: Persona,
  blob: Uint8Array,
  options: InscribeOptions = {},
): Promise<InscribeOutcome> {
  throw new Error(`Not built yet: ${persona.persona} ${blob.length} ${options.kind}`)
}
