import { DOMAIN_V2 } from '#core/privacy/confidential/confidentialHashes.ts'
import { MAX_FOLD } from '#core/privacy/confidential/confidentialProtocol.ts'
import { fieldMod } from '#core/privacy/poseidon2/field.ts'
import type { Lanes } from '#core/privacy/poseidon2/poseidon2Constants.ts'

import type { UpdatePublicInputs, UpdateWitness } from './UpdateStatement.ts'

/** The lanes of a hash that everybody knows. Where lane 1 is missing it is a blinding. */
interface PublicLanes {
  lane1?: bigint
  lane2: bigint
  lane3: bigint
}

/** The lanes of each hash, in the order of `BLOCK`. */
export function publicLanesOf(inputs: UpdatePublicInputs): PublicLanes[] {
  const nextNonce = fieldMod(inputs.nonce + 1n)
  const commitment = (tag: bigint): PublicLanes => ({ lane2: tag, lane3: DOMAIN_V2.COMMIT })
  const keyed = (domain: bigint): PublicLanes => ({ lane1: nextNonce, lane2: inputs.context, lane3: domain })
  return [
    { lane1: 0n, lane2: 0n, lane3: DOMAIN_V2.TAG },
    ...Array.from({ length: 1 + MAX_FOLD }, () => commitment(inputs.ownerTag)),
    commitment(inputs.recipientTag),
    keyed(DOMAIN_V2.SELF),
    keyed(DOMAIN_V2.BLIND),
    commitment(inputs.ownerTag),
  ]
}

/** The inputs of a trace's sixteen hashes. The last two are padding. */
export function blockInputs(
  inputs: UpdatePublicInputs,
  witness: UpdateWitness,
  newBalance: bigint,
  newBlinding: bigint,
): Lanes[] {
  const { secret, pendingAmount, pendingBlinding } = witness
  const secretLanes = [
    [secret],
    [witness.oldBalance, witness.oldBlinding],
    ...pendingAmount.map((amount, slot) => [amount, pendingBlinding[slot]]),
    [witness.sendAmount, witness.noteBlinding],
    [secret],
    [secret],
    [newBalance, newBlinding],
  ]
  const hashes = publicLanesOf(inputs).map(({ lane1, lane2, lane3 }, block): Lanes => {
    const [lane0 = 0n, blinding = 0n] = secretLanes[block] ?? []
    return [fieldMod(lane0), fieldMod(lane1 ?? blinding), fieldMod(lane2), lane3]
  })
  return [...hashes, [0n, 0n, 0n, 0n], [0n, 0n, 0n, 0n]]
}
