import { isAddressEqual } from 'viem'
import { readContract } from 'viem/actions'

import type { ChainDescriptor } from '#core/chains/chains.ts'
import {
  ENTRY_POINT_ABI,
  ENTRY_POINT_V07,
  type USER_OPERATION_EVENT,
} from '#core/chains/evm/userOperation.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import { evmClient } from './evmClient.ts'
import type { EventLog } from './readLogs.ts'

export type OperationLog = Pick<EventLog<typeof USER_OPERATION_EVENT>, 'address' | 'args' | 'transactionHash'>

/** The nonce of the account's next user operation, as of `blockNumber` or the newest block. */
export function readOperationNonce(
  chain: ChainDescriptor,
  sender: Hex,
  blockNumber?: bigint,
): Promise<bigint> {
  return readContract(evmClient(chain), {
    address: ENTRY_POINT_V07,
    abi: ENTRY_POINT_ABI,
    functionName: 'getNonce',
    args: [sender, 0n],
    ...(blockNumber !== undefined && { blockNumber }),
  })
}

/** Any contract can emit the same event, so only the entry point's counts. */
export function findOperationLog(
  logs: readonly OperationLog[],
  { sender, nonce }: { readonly sender: Hex; readonly nonce: bigint },
): OperationLog | undefined {
  return logs.find(
    ({ address, args }) =>
      isAddressEqual(address, ENTRY_POINT_V07) && isAddressEqual(args.sender, sender) && args.nonce === nonce,
  )
}
