import type { EvmTxRequest } from '#keyring/core/signRequests.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import type { Family } from './Family.ts'

/** The key that pays for an account's mail. Each rotation has another. */
export interface MailKeyMethods {
  mailAddress(accountId: string, rotation: number): Hex
  /** Calls of the mail contract, without value. It refuses what needs `signMailHandleTx`. */
  mailSignTx(accountId: string, rotation: number, transaction: EvmTxRequest): Hex
  /** Claims or releases a handle. */
  signMailHandleTx(accountId: string, rotation: number, transaction: EvmTxRequest): Hex
}

export const mailKey: Family<MailKeyMethods> = {
  mailAddress: ['open', 2],
  mailSignTx: ['open', 3],
  signMailHandleTx: ['gated', 3],
}
