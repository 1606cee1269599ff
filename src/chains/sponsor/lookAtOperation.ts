import { parseEventLogs } from 'viem'
import { getBlockNumber } from 'viem/actions'

import { findOperationLog, type OperationLog, readOperationNonce } from '#chains/evm/entryPoint.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import { readLogs } from '#chains/evm/readLogs.ts'
import { agreedOnMined, readReceipt } from '#chains/evm/readReceipt.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { ENTRY_POINT_V07, USER_OPERATION_EVENT } from '#core/chains/evm/userOperation.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import { type SponsoredOp, pendingGaslessOps } from './pendingGaslessOps.ts'

const LOG_SCAN_STEP = 100n
/** More than an hour. */
const LOG_SCAN_MAX_BACK = 12_000n
/** Minutes after it left. Whoever looks later than an hour finds it there, or not at all. */
const LOG_SCAN_AFTER = 600n

/** An operation took the nonce: not always the one that was asked about. */
export interface Included {
  readonly is: 'included'
  readonly userOpHash: Hex
  readonly success: boolean
  readonly txHash: Hex
}

/** "used": the nonce has moved, and nothing that explains it could be read. */
export type NonceFate = Included | { readonly is: 'open' | 'cancelled' | 'used' | 'unreadable' }

/** What became of an operation's nonce. Never throws. */
export async function lookAtOperation(chain: ChainDescriptor, op: SponsoredOp): Promise<NonceFate> {
  const next = await readOperationNonce(chain, op.sender).catch(() => undefined)
  if (next === undefined) return { is: 'unreadable' }
  if (next <= op.nonce) return { is: 'open' }
  const rivals = await rivalsOf(op)
  const included = await findUserOpEvent(chain, op, rivals).catch(() => undefined)
  if (included?.success) return included
  const failed = included && (await findInReceipt(chain, op, included.txHash).catch(() => undefined))
  if (failed && failed !== 'absent') return failed
  for (const hash of new Set(rivals.flatMap(({ cancels }) => cancels)))
    if (await tookTheNonce(chain, op, hash).catch(() => false)) return { is: 'cancelled' }
  return { is: 'used' }
}

/** The operation and all others that were signed with its nonce. */
async function rivalsOf(op: SponsoredOp): Promise<readonly SponsoredOp[]> {
  const stored = await pendingGaslessOps(op.sender)
    .read()
    .catch(() => [])
  return [op, ...stored.filter(({ nonce }) => nonce === op.nonce)]
}

/** Also where another try of the same payment has won. */
export async function makesItsCalls({ userOpHash }: Included, op: SponsoredOp): Promise<boolean> {
  const winner = (await rivalsOf(op)).find((rival) => rival.userOpHash === userOpHash)
  return winner?.callDigest === op.callDigest
}

/** "absent" when that transaction is mined without the nonce. Throws while it has no receipt, or a single node calls it failed. */
export async function findInReceipt(
  chain: ChainDescriptor,
  op: SponsoredOp,
  hash: Hex,
): Promise<Included | 'absent'> {
  const read = async (from: ChainDescriptor) => {
    const { receipt } = await readReceipt(from, hash)
    return matchIn(parseEventLogs({ abi: [USER_OPERATION_EVENT], logs: receipt.logs }), op) ?? 'absent'
  }
  const found = await read(chain)
  if (found === 'absent' || found.success) return found
  return agreedOnMined(chain, hash, read, (one, other) => endOf(one) === endOf(other))
}

const endOf = (found: Included | 'absent') => (found === 'absent' ? found : found.success)

async function findUserOpEvent(chain: ChainDescriptor, op: SponsoredOp, rivals: readonly SponsoredOp[]) {
  const head = await getBlockNumber(evmClient(chain), { cacheTime: 0 })
  const earliest = rivals
    .map(({ sinceBlock = head + 1n }) => (sinceBlock <= head ? sinceBlock : head - LOG_SCAN_STEP + 1n))
    .reduce((a, b) => (a < b ? a : b))
  const logs = await readLogs(chain, {
    address: ENTRY_POINT_V07,
    event: USER_OPERATION_EVENT,
    args: { sender: op.sender },
    fromBlock: earliest,
    toBlock: head - earliest > LOG_SCAN_MAX_BACK ? earliest + LOG_SCAN_AFTER : head,
    windowBlocks: LOG_SCAN_STEP,
  })
  return matchIn(logs, op)
}

function matchIn(logs: readonly OperationLog[], op: SponsoredOp): Included | undefined {
  const log = findOperationLog(logs, op)
  if (!log) return undefined
  const { userOpHash, success } = log.args
  return { is: 'included', userOpHash, success, txHash: log.transactionHash }
}

/** Read at the cancel's own block: a lagging node would show the step that the operation made as the cancel's. */
async function tookTheNonce(chain: ChainDescriptor, { sender, nonce }: SponsoredOp, cancel: Hex) {
  const { receipt, hadEffect } = await readReceipt(chain, cancel)
  return hadEffect && (await readOperationNonce(chain, sender, receipt.blockNumber)) === nonce + 1n
}
