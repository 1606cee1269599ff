import type { TronContractCall, TronTokenTransfer, TronTransfer } from '#keyring/core/signRequests.ts'

import type { Family } from './Family.ts'

export interface TronMethods {
  /** All three answer with the signature, 130 hex digits. */
  signTronTransfer(accountId: string, transfer: TronTransfer): string
  signTronTrc20Transfer(accountId: string, transfer: TronTokenTransfer): string
  signTronContractCall(accountId: string, call: TronContractCall): string
}

export const tron: Family<TronMethods> = {
  signTronTransfer: ['gated', 2],
  signTronTrc20Transfer: ['gated', 2],
  signTronContractCall: ['gated', 2],
}
