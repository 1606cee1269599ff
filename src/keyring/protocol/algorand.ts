import type {
  AlgorandGroupCaps,
  AlgorandKeyType,
  AlgorandTransfer,
  SignedAlgorandTransfer,
} from '#keyring/core/signRequests.ts'

import type { Family } from './Family.ts'

export interface AlgorandMethods {
  signAlgorandTransfer(
    accountId: string,
    transfer: AlgorandTransfer,
    keyType?: AlgorandKeyType,
  ): SignedAlgorandTransfer
  /** Takes the whole group in base64 and signs the transactions at the given places. */
  signAlgorandGroup(
    accountId: string,
    transactionsB64: readonly string[],
    places: readonly number[],
    caps: AlgorandGroupCaps,
    keyType?: AlgorandKeyType,
  ): string[]
}

export const algorand: Family<AlgorandMethods> = {
  signAlgorandTransfer: ['gated', 3],
  signAlgorandGroup: ['gated', 5],
}
