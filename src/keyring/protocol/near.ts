import type {
  NearMessage,
  NearMessageSignature,
  NearPqPublicKey,
  SignedNearTransaction,
} from '#keyring/core/signRequests.ts'

import type { Family } from './Family.ts'

export interface NearMethods {
  signNearTx(accountId: string, transactionB64: string): SignedNearTransaction
  signNearKeyChange(accountId: string, transactionB64: string): SignedNearTransaction
  signNearMessage(accountId: string, message: NearMessage): NearMessageSignature
  nearPqPublicKey(accountId: string): NearPqPublicKey
}

export const near: Family<NearMethods> = {
  signNearTx: ['gated', 2],
  signNearKeyChange: ['gated', 2],
  signNearMessage: ['gated', 2],
  nearPqPublicKey: ['open', 1],
}
