/*
 * Binds one version number to the shared helpers for registration, balances and calls, so that a
 * caller works with version 2 or 3 through the same methods. Nothing is read while the object is
 * built; the reads begin when a method is called. The return type leaves out how an update is
 * prepared, so the caller has to add that part.
 */
import { feeV2 } from '#core/privacy/confidential/confidentialProtocol.ts'
import type { ConfidentialVersion } from '#privacy/confidential/ConfidentialVersion.ts'
import { depositCall } from '#privacy/confidential/contracts/depositCall.ts'
import {
  isDeployed,
  v2Registration,
  v3Registration,
  wrapperFor,
} from '#privacy/confidential/contracts/registrations.ts'
import { createWrapper, registerKeys } from '#privacy/confidential/contracts/registryCalls.ts'
import { confidentialV2Keys } from '#privacy/confidential/keys.ts'

import { loadBalance } from './loadBalance.ts'

/** Versions 2 and 3 up to how they prove an update: the same keys and sealed notes, in contracts of their own. */
export function sealedNotesVersion(
  version: 2 | 3,
): Omit<ConfidentialVersion, 'largeUpdates' | 'prepareUpdate' | 'selfTest'> {
  const registration = version === 2 ? v2Registration : v3Registration
  return {
    version,
    fee: '0.35%',
    // The label above is fixed text while this sum comes from `feeV2`, so a new rate has to reach
    // both.
    afterFee: (amount) => amount - feeV2(amount),
    deployed: () => isDeployed(version),
    registered: async (address) => (await registration(address)) !== null,
    registration,
    wrapperFor: (token) => wrapperFor(version, token),
    load: (owner, wrapper) => loadBalance(version, owner, wrapper),
    registerCall: async (owner, keys) => registerKeys(version, keys ?? (await confidentialV2Keys(owner))),
    createWrapperCall: (token) => createWrapper(version, token),
    depositCall: (payer, wrapper, deposit) => depositCall(version, payer, wrapper, deposit),
  }
}
