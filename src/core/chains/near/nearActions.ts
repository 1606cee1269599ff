import { utf8ToBytes } from '#lib/encoding/utf8.ts'

import { NEAR_FT_TRANSFER_GAS } from './nearCosts.ts'
import type { NearAction } from './nearTransaction.ts'

export function functionCall(methodName: string, args: object, gas: bigint, deposit = 0n): NearAction {
  return { kind: 'functionCall', methodName, args: utf8ToBytes(JSON.stringify(args)), gas, deposit }
}

/** Registers an account on a token (NEP-145). The contract refunds what it doesn't need. */
export function storageDeposit(accountId: string, deposit: bigint, gas = NEAR_FT_TRANSFER_GAS): NearAction {
  return functionCall('storage_deposit', { account_id: accountId, registration_only: true }, gas, deposit)
}

/** NEP-141. The one yocto proves that a full-access key signed. */
export function ftTransfer(receiverId: string, amount: bigint): NearAction {
  const args = { receiver_id: receiverId, amount: String(amount), memo: null }
  return functionCall('ft_transfer', args, NEAR_FT_TRANSFER_GAS, 1n)
}
