import { feeV2 } from '#core/privacy/confidential/confidentialProtocol.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { ConfidentialVersion } from '#privacy/confidential/ConfidentialVersion.ts'
import { loadBalance } from '#privacy/confidential/account/loadBalance.ts'
import { depositCall } from '#privacy/confidential/contracts/depositCall.ts'
import { isDeployed, v3Registration, wrapperFor } from '#privacy/confidential/contracts/registrations.ts'
import { createWrapper, registerKeys } from '#privacy/confidential/contracts/registryCalls.ts'
import { confidentialKeysFor, confidentialV2Keys } from '#privacy/confidential/keys.ts'

import { prepareUpdateV3 } from './prepareUpdateV3.ts'

/** Proofs are made on the device, and accounts may belong to whoever holds their key. */
export const version3: ConfidentialVersion = {
  version: 3,
  fee: '0.35%',
  afterFee: (amount) => amount - feeV2(amount),
  largeUpdates: true,
  deployed: () => isDeployed(3),
  registered: async (address) => (await v3Registration(address)) !== null,
  registration: v3Registration,
  wrapperFor: (token) => wrapperFor(3, token),
  load: loadBalance,
  registerCall: async (owner, keys) => registerKeys(3, keys ?? (await confidentialV2Keys(owner))),
  createWrapperCall: (token) => createWrapper(3, token),
  depositCall: (payer, wrapper, deposit) => depositCall(3, payer, wrapper, deposit),
  prepareUpdate: async (owner, wrapper, request, confirmedSkips) =>
    prepareUpdateV3(
      owner.account.evmAddress as Hex,
      await confidentialKeysFor(owner),
      wrapper,
      request,
      confirmedSkips,
    ),
  selfTest: async () => (await import('./starkSelfTest.ts')).starkSelfTest(),
}
