/*
 * Makes a proof in two stages: `commitTrace` commits to the trace and works out the claims, and
 * `prove` turns these into the proof.
 */
import type { StarkAir } from '#core/privacy/stark/StarkAir.ts'
import type { StarkOptions } from '#core/privacy/stark/starkDomains.ts'
import type { StarkProof } from '#core/privacy/stark/StarkProof.ts'

import { commitTrace } from './commitTrace.ts'

/** Makes a proof for `verifyStark`. `trace` has `width` columns of `traceLength` elements. */
export async function proveStark(
  air: StarkAir,
  trace: readonly (readonly bigint[])[],
  options: StarkOptions,
): Promise<StarkProof> {
  const { isValid, claims, prove } = await commitTrace(air, trace, options)
  // `prove` doesn't object to a bad trace, so this has to come before it.
  if (!isValid) throw new Error('the trace does not satisfy the constraints')
  return prove(claims)
}
