/*
 * Declares the one Aptos signing call as gated, with all three arguments passed to the signer.
 */
import type { AptosIntent, AptosSignature } from '#keyring/core/signRequests.ts'

import type { Family } from './Family.ts'

export interface AptosMethods {
  signAptosTx(accountId: string, signingMessageHex: string, intent: AptosIntent): AptosSignature
}

export const aptos: Family<AptosMethods> = {
  signAptosTx: ['gated', 3],
}
