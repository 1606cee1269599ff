import { parseEventLogs, type TransactionReceipt } from 'viem'
import { getBlock } from 'viem/actions'

import { activeChain } from '#chains/activeChain.ts'
import { sureEnd } from '#chains/agreed.ts'
import { findOperationLog, type OperationLog, readOperationNonce } from '#chains/evm/entryPoint.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import { readLogs } from '#chains/evm/readLogs.ts'
import { agreedOnMined, readReceipt } from '#chains/evm/readReceipt.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { ENTRY_POINT_V07, USER_OPERATION_EVENT } from '#core/chains/evm/userOperation.ts'
import type { PqNetwork } from '#core/pq/pqNetworks.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import type { PqPendingRecord } from './pqOperations.ts'

/** An operation took the nonce: not always the one that was asked about. */
export interface Landed {
  readonly is: 'landed'
  readonly userOpHash: Hex
  readonly success: boolean
  readonly txHash: Hex
  /** What the entry point took from the account. */
  readonly costWei: bigint
}

/** "used": the nonce is gone, and nothing that explains it was found. "expired": no block can take it any more. */
export type PqFate = Landed | { readonly is: 'open' | 'expired' | 'used' }

/** More than the network makes while a signature is good. */
const SEARCHED_BLOCKS: Readonly<Record<PqNetwork, bigint>> = { monad: 3000n, ethereum: 100n }

/** What became of an operation's nonce. Rejects when the network doesn't say. */
export async function lookAtPqOperation(operation: PqPendingRecord): Promise<PqFate> {
  const chain = activeChain(operation.net)
  const look = (from: ChainDescriptor) => lookOn(from, operation)
  return sureEnd(await look(chain), chain, look)
}

async function lookOn(chain: ChainDescriptor, operation: PqPendingRecord): Promise<PqFate> {
  const { net, sender, nonce, validUntil, sinceBlock, txHash } = operation
  const head = await getBlock(evmClient(chain))
  // At the same block: a lagging node would let an operation seem expired that has landed.
  const next = await readOperationNonce(chain, sender, head.number)
  // No node's word that the time is over counts before our own clock says so, too.
  const isOver = head.timestamp > validUntil && Date.now() > validUntil * 1000
  if (next <= nonce) return { is: isOver ? 'expired' : 'open' }
  const last = sinceBlock + SEARCHED_BLOCKS[net]
  const logs = await readLogs(chain, {
    address: ENTRY_POINT_V07,
    event: USER_OPERATION_EVENT,
    args: { sender },
    fromBlock: sinceBlock,
    toBlock: last < head.number ? last : head.number,
  })
  const listed = landedIn(logs, operation)
  // A node's index of logs may be behind its blocks.
  const read = async (from: ChainDescriptor, hash: Hex): Promise<PqFate> =>
    landedInReceipt((await readReceipt(from, hash)).receipt, operation) ?? { is: 'used' }
  const found = listed ?? (txHash && (await read(chain, txHash).catch(() => undefined)))
  if (found?.is !== 'landed') return { is: 'used' }
  // It would be made again, so no single node gets to say that it failed.
  return found.success
    ? found
    : agreedOnMined(chain, found.txHash, (from) => read(from, found.txHash), isSameEnd)
}

const endOf = (fate: PqFate) => (fate.is === 'landed' ? fate.success : fate.is)
const isSameEnd = (one: PqFate, other: PqFate) => endOf(one) === endOf(other)

export function landedInReceipt(
  { logs }: TransactionReceipt,
  operation: PqPendingRecord,
): Landed | undefined {
  return landedIn(parseEventLogs({ abi: [USER_OPERATION_EVENT], logs }), operation)
}

function landedIn(logs: readonly OperationLog[], operation: PqPendingRecord): Landed | undefined {
  const log = findOperationLog(logs, operation)
  if (!log) return undefined
  const { userOpHash, success, actualGasCost: costWei } = log.args
  return { is: 'landed', userOpHash, success, txHash: log.transactionHash, costWei }
}
