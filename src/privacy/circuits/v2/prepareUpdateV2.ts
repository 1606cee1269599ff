/*
 * Turns a request to send, withdraw or merely fold into a prepared update of version 2. The keys
 * and the recipient are checked before the account is read; then `decideUpdate` settles how many
 * queued entries to take, and the circuit inputs are built from the account as that decision left
 * it. The slow proof waits in `prove`, which keeps those inputs and ends in an encoded call to the
 * wrapper.
 */
import { randomBytes } from '@noble/hashes/utils.js'
import { encodeFunctionData, getAddress } from 'viem'

import { monad } from '#chains/evm/monad.ts'
import { randomFieldElement } from '#core/privacy/stark/randomFieldElement.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'
import type {
  ConfidentialOwner,
  PreparedUpdate,
  UpdateRequest,
} from '#privacy/confidential/ConfidentialVersion.ts'
import { decideUpdate } from '#privacy/confidential/account/decideUpdate.ts'
import { lossOf, updateAmountOf } from '#privacy/confidential/account/planUpdate.ts'
import { readConfidentialAccount } from '#privacy/confidential/account/readConfidentialAccount.ts'
import { wrapperV2Abi } from '#privacy/confidential/contracts/confidentialAbis.ts'
import {
  recipientRegistration,
  registrationMatches,
  v2Registration,
} from '#privacy/confidential/contracts/registrations.ts'
import { confidentialKeysFor } from '#privacy/confidential/keys.ts'
import { protocolT } from '#privacy/confidential/protocolTexts.ts'
import { assertCircuits, proveCircuit } from '#privacy/circuits/proveCircuit.ts'

import { type RequestV2, buildV2Inputs, finishV2Update } from './updateV2.ts'

export async function prepareUpdateV2(
  owner: ConfidentialOwner,
  wrapper: Hex,
  { send, withdraw }: UpdateRequest,
  confirmedSkips: readonly bigint[] = [],
): Promise<PreparedUpdate> {
  assertCircuits()
  const address = owner.account.evmAddress as Hex
  const keys = await confidentialKeysFor(owner, 2)
  const registered = await v2Registration(address)
  if (!registered) throw new UserError(protocolT('turnOnFirst'))
  if (!registrationMatches(registered, keys)) throw new UserError(protocolT('otherKey'))
  const recipient = send && (await recipientRegistration(v2Registration, send.to))
  if (send && !recipient) throw new UserError(protocolT('recipientOff'))
  // `send` is spread after `recipient`, so the request's own fields win if names collide. With
  // neither part asked for, the object stays empty, and the update only folds.
  const request: RequestV2 = {
    ...(withdraw && { withdraw }),
    ...(send && recipient && { send: { ...recipient, ...send, to: getAddress(send.to) } }),
  }
  const account = await readConfidentialAccount(monad(), wrapper, address, keys)
  const amount = updateAmountOf(request)
  // Use `read` from here on, not `account`: a skipped entry may have been replaced by one that
  // another node could open, and `plan.take` was chosen with its amount.
  const { read, plan } = await decideUpdate(monad(), keys, account, amount, confirmedSkips)
  const noteBlinding = randomFieldElement(randomBytes)
  const built = buildV2Inputs(keys, read, request, { noteBlinding, take: plan.take })
  // With a total of 100, sending 30 to somebody else and withdrawing 10 leaves 60; sending the 30
  // to oneself leaves 90.
  return {
    newBalance: built.newBalance,
    left: read.view.total - lossOf(request, address),
    skipped: plan.skips.length,
    prove: async (onStep) => {
      const { proof, returned } = await proveCircuit('v2', built.inputs, onStep)
      // The returned values are checked before anything is encoded, so a proof that disagrees
      // throws and yields no call.
      const args = [finishV2Update(keys, read, built, returned), proof] as const
      return {
        to: wrapper,
        data: encodeFunctionData({ abi: wrapperV2Abi, functionName: 'update', args }),
      }
    },
  }
}
