/*
 * Assembles version 3 from the behaviour shared by the versions with sealed notes, and adds its
 * own preparation and self-test. The shared part is spread first, so that the members below it
 * take precedence.
 */
import type { Hex } from '#lib/encoding/hex.ts'
import type { ConfidentialVersion } from '#privacy/confidential/ConfidentialVersion.ts'
import { sealedNotesVersion } from '#privacy/confidential/account/sealedNotesVersion.ts'
import { confidentialKeysFor } from '#privacy/confidential/keys.ts'

import { prepareUpdateV3 } from './prepareUpdateV3.ts'

/** Proofs are made on the device, and accounts may belong to whoever holds their key. */
export const version3: ConfidentialVersion = {
  ...sealedNotesVersion(3),
  largeUpdates: true,
  prepareUpdate: async (owner, wrapper, request, confirmedSkips) =>
    prepareUpdateV3(
      owner.account.evmAddress as Hex,
      await confidentialKeysFor(owner),
      wrapper,
      request,
      confirmedSkips,
    ),
  // Loaded on demand, so the test's code isn't fetched until somebody runs it.
  selfTest: async () => (await import('./starkSelfTest.ts')).starkSelfTest(),
}
