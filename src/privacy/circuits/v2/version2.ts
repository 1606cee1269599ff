import { feeV2 } from '#core/privacy/confidential/confidentialProtocol.ts'
import { circuitSelfTest } from '#privacy/circuits/circuitSelfTest.ts'
import type { ConfidentialVersion } from '#privacy/confidential/ConfidentialVersion.ts'
import { loadBalance } from '#privacy/confidential/account/loadBalance.ts'
import { depositCall } from '#privacy/confidential/contracts/depositCall.ts'
import { isDeployed, v2Registration, wrapperFor } from '#privacy/confidential/contracts/registrations.ts'
import { createWrapper, registerKeys } from '#privacy/confidential/contracts/registryCalls.ts'
import { confidentialV2Keys } from '#privacy/confidential/keys.ts'

import { prepareUpdateV2 } from './prepareUpdateV2.ts'

/** Keys and notes that withstand quantum computers, with proofs of a circuit, which don't. */
export const version2: ConfidentialVersion = {
  version: 2,
  fee: '0.35%',
  afterFee: (amount) => amount - feeV2(amount),
  largeUpdates: false,
  deployed: () => isDeployed(2),
  registered: async (address) => (await v2Registration(address)) !== null,
  registration: v2Registration,
  wrapperFor: (token) => wrapperFor(2, token),
  load: loadBalance,
  registerCall: async (owner, keys) => registerKeys(2, keys ?? (await confidentialV2Keys(owner))),
  createWrapperCall: (token) => createWrapper(2, token),
  depositCall: (payer, wrapper, deposit) => depositCall(2, payer, wrapper, deposit),
  prepareUpdate: prepareUpdateV2,
  selfTest: () => circuitSelfTest(),
}
