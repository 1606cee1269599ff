import { circuitSelfTest } from '#privacy/circuits/circuitSelfTest.ts'
import type { ConfidentialVersion } from '#privacy/confidential/ConfidentialVersion.ts'
import { sealedNotesVersion } from '#privacy/confidential/account/sealedNotesVersion.ts'

import { prepareUpdateV2 } from './prepareUpdateV2.ts'

/** Keys and notes that withstand quantum computers, with proofs of a circuit, which don't. */
export const version2: ConfidentialVersion = {
  ...sealedNotesVersion(2),
  largeUpdates: false,
  prepareUpdate: prepareUpdateV2,
  selfTest: () => circuitSelfTest(),
}
