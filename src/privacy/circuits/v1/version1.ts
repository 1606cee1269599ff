/*
 * Fills in the shared version interface for version 1. Lookups, wrapper creation and deposits go
 * to helpers that serve several versions, with the number 1 bound in; reading the account,
 * registering the key and preparing an update use code of this version alone. Loading and
 * registering each derive the owner's view key first.
 */
import { feeV1 } from '#core/privacy/confidential/confidentialProtocol.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { circuitSelfTest } from '#privacy/circuits/circuitSelfTest.ts'
import type { ConfidentialVersion } from '#privacy/confidential/ConfidentialVersion.ts'
import { depositCall } from '#privacy/confidential/contracts/depositCall.ts'
import { isDeployed, v1KeyOf, wrapperFor } from '#privacy/confidential/contracts/registrations.ts'
import { createWrapper, registerKeyV1 } from '#privacy/confidential/contracts/registryCalls.ts'
import { confidentialViewKey } from '#privacy/confidential/keys.ts'

import { readV1Account } from './accountV1.ts'
import { prepareUpdateV1 } from './prepareUpdateV1.ts'

/** The first one: a key on Grumpkin, and proofs of a circuit. It doesn't withstand quantum computers. */
export const version1: ConfidentialVersion = {
  version: 1,
  fee: '0.10%',
  afterFee: (amount) => amount - feeV1(amount),
  largeUpdates: false,
  deployed: () => isDeployed(1),
  // A lookup that rejects passes its error on instead of answering false, so a failed read isn't
  // taken for an unregistered address.
  registered: async (address) => (await v1KeyOf(address)) !== null,
  wrapperFor: (token) => wrapperFor(1, token),
  load: async (owner, wrapper) => {
    const key = await confidentialViewKey(owner)
    const { view } = await readV1Account(wrapper, owner.account.evmAddress as Hex, key)
    const { total, incoming, pendingCount } = view
    // No entry is reported as unreadable here, so all of the total is within reach.
    return { total, reach: total, incoming, pendingCount, unreadable: [] }
  },
  registerCall: async (owner) => registerKeyV1(await confidentialViewKey(owner)),
  createWrapperCall: (token) => createWrapper(1, token),
  depositCall: (payer, wrapper, deposit) => depositCall(1, payer, wrapper, deposit),
  prepareUpdate: prepareUpdateV1,
  selfTest: () => circuitSelfTest(),
}
