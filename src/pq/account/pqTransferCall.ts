/*
 * Turns a payment into one account call: native coin travels as the call's value, whereas a token
 * moves by calldata with zero value.
 */
import { getAddress } from 'viem'

import { tokenTransfer } from '#chains/evm/prepareEvmTransfer.ts'
import type { PqCall } from '#core/pq/pqAccount.ts'

/** `token` is "native" for the network's own coin. */
export function pqTransferCall(token: string, to: string, amount: bigint): PqCall {
  const recipient = getAddress(to.trim().toLowerCase())
  return token === 'native'
    ? { to: recipient, value: amount, data: '0x' }
    : { ...tokenTransfer(token, recipient, amount), value: 0n }
}
