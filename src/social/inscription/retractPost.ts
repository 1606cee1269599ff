import type { EvmOutcome } from '#chains/evm/followCall.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { Persona } from '#social/personas/Persona.ts'
import type { SendOptions } from '#social/personas/sendAsPersona.ts'

/** The post stays on chain and is shown nowhere. `persona` must be its author. Never throws. */
export async function retractPost(
  persona: Persona,
  root: Hex,
  options: SendOptions = {},
): Promise<EvmOutcome> {
  throw new Error(`Not built yet: ${persona.persona} ${root} ${typeof options.intent}`)
}
