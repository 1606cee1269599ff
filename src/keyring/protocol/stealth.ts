import type { EvmTxRequest } from '#keyring/core/signRequests.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import type { Family } from './Family.ts'

/** They find the account's private payments and cannot spend them. */
export interface StealthViewCredentials {
  viewingKey: Hex
  spendingPublicKey: Hex
  viewingPublicKey: Hex
  mlkemSecretKey: Hex
  mlkemPublicKey: Hex
  /** False for an imported key, which doesn't publish the hybrid scheme. */
  seedDerived: boolean
}

export interface StealthMethods {
  getStealthViewCredentials(accountId: string): StealthViewCredentials
  /** From the stealth address of an announcement record that pays the account. On Monad only. */
  signStealthTransaction(accountId: string, announcementHex: string, transaction: EvmTxRequest): Hex
}

export const stealth: Family<StealthMethods> = {
  getStealthViewCredentials: ['open', 1],
  signStealthTransaction: ['gated', 3],
}
