/*
 * Prepares a version 1 update in two stages. The first checks the registrations, reads the account
 * and builds the witness, so that the new balance can be shown; the second, `prove`, makes the
 * proof and encodes the wrapper call. Nothing is sent here.
 */
import { randomBytes } from '@noble/hashes/utils.js'
import { encodeFunctionData, getAddress } from 'viem'

import { randomFieldElement } from '#core/privacy/stark/randomFieldElement.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'
import type {
  ConfidentialOwner,
  PreparedUpdate,
  UpdateRequest,
} from '#privacy/confidential/ConfidentialVersion.ts'
import { lossOf } from '#privacy/confidential/account/planUpdate.ts'
import { wrapperV1Abi } from '#privacy/confidential/contracts/confidentialAbis.ts'
import { v1KeyOf } from '#privacy/confidential/contracts/registrations.ts'
import { confidentialViewKey } from '#privacy/confidential/keys.ts'
import { protocolT } from '#privacy/confidential/protocolTexts.ts'
import { assertCircuits, proveCircuit } from '#privacy/circuits/proveCircuit.ts'
import { circuitT as t } from '#privacy/circuits/texts.ts'

import { readV1Account } from './accountV1.ts'
import { type RequestV1, buildWitnessV1, checkOutputsV1 } from './updateV1.ts'

export async function prepareUpdateV1(
  owner: ConfidentialOwner,
  wrapper: Hex,
  { send, withdraw }: UpdateRequest,
): Promise<PreparedUpdate> {
  // Comes first, so a build without circuits fails before the viewing key is asked for.
  assertCircuits()
  const address = owner.account.evmAddress as Hex
  const key = await confidentialViewKey(owner)
  const registered = await v1KeyOf(address)
  if (!registered) throw new UserError(protocolT('turnOnFirst'))
  // Both coordinates must match, or the notes in this queue were made for a key that this wallet
  // doesn't hold.
  if (registered.x !== key.x || registered.y !== key.y) throw new UserError(t('otherViewingKey'))
  // A node that names another key makes a proof that the wrapper refuses: it looks the key up itself.
  const recipient = send && (await v1KeyOf(send.to))
  if (send && !recipient) throw new UserError(protocolT('recipientOff'))
  // Leaves out the part that wasn't requested; a missing `send` is what turns `send_enabled` off
  // in the witness.
  const request: RequestV1 = {
    ...(withdraw && { withdraw }),
    ...(send && recipient && { send: { ...send, to: getAddress(send.to), key: recipient } }),
  }
  const read = await readV1Account(wrapper, address, key)
  const randomness = {
    noteBlinding: randomFieldElement(randomBytes),
    oneTime: randomFieldElement(randomBytes),
  }
  const witness = buildWitnessV1(key, read, request, randomness)
  return {
    newBalance: witness.newBalance,
    left: read.view.total - lossOf(request, address),
    skipped: 0,
    // Works from the state and randomness captured above and doesn't read the chain again.
    prove: async (onStep) => {
      const { proof, returned } = await proveCircuit('v1', witness.inputs, onStep)
      // The check runs before any call data exists, so outputs that the owner couldn't open never
      // become a transaction.
      const args = [checkOutputsV1(key, read, witness, returned), proof] as const
      return {
        to: wrapper,
        data: encodeFunctionData({ abi: wrapperV1Abi, functionName: 'update', args }),
      }
    },
  }
}
