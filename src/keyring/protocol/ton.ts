import type { TonMessage, TonTransfer } from '#keyring/core/signRequests.ts'

import type { Family } from './Family.ts'

export interface TonMethods {
  /** Both answer with the external message, a bag of cells in base64. */
  signTonTransfer(accountId: string, transfer: TonTransfer): string
  signTonMessage(accountId: string, message: TonMessage): string
}

export const ton: Family<TonMethods> = {
  signTonTransfer: ['gated', 2],
  signTonMessage: ['gated', 2],
}
