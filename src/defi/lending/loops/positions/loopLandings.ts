// What a router call means for this device's records is stored with its hash before the broadcast, and booked
// by whoever first sees it in a block.

import { parseEventLogs } from 'viem'

import { lookupTxStatus } from '#chains/evm/broadcastOutcome.ts'
import { DROPPED_AFTER_MS } from '#chains/evm/pendingOutcome.ts'
import { readReceipt } from '#chains/evm/readReceipt.ts'
import { lendingKeys } from '#config/storageKeys/lending.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { USER_OPERATION_EVENT } from '#core/chains/evm/userOperation.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { isRecord } from '#lib/isRecord.ts'
import { recordList } from '#lib/recordList.ts'

import { clearBasis, readBasis, recordBasis, recordOpenedAt } from './loopRecords.ts'

export interface LoopChange {
  readonly marketId: string
  /** In debt tokens. Missing for a close. */
  readonly opens?: {
    readonly deposited: number
    readonly withdrawn: number
    /** Where several loops share one debt. */
    readonly borrowed?: number
    /** Added to a position that was there: where this device doesn't know what went into that, it still doesn't. */
    readonly isMore?: boolean
  }
}

interface Landing extends LoopChange {
  readonly hash: Hex
  readonly atMs: number
}

const landingsOf = (owner: string) =>
  recordList<Landing>({
    key: `${lendingKeys.loopLandings}:${owner.toLowerCase()}`,
    keep: 10,
    idOf: ({ hash }) => hash,
    isItem: (item): item is Landing =>
      isRecord(item) && typeof item['hash'] === 'string' && typeof item['marketId'] === 'string',
  })

export const expectLanding = (owner: string, hash: Hex, change: LoopChange): Promise<void> =>
  landingsOf(owner).add({ ...change, hash, atMs: Date.now() })

/** Only the caller that takes the record out books it, so two tabs can't count a deposit twice. */
export async function settleLanding(owner: string, hash: Hex, hasLanded: boolean): Promise<void> {
  let taken: Landing | undefined
  await landingsOf(owner).change((all) => {
    taken = all.find((one) => one.hash === hash)
    return all.filter((one) => one !== taken)
  })
  if (!taken || !hasLanded) return
  const { marketId, opens, atMs } = taken
  if (!opens) return clearBasis(owner, marketId)
  recordOpenedAt(owner, marketId, atMs)
  if (opens.isMore && !readBasis(owner, marketId)) return
  // What is still here of a loop that was closed elsewhere, or liquidated.
  if (opens.isMore === false) clearBasis(owner, marketId)
  recordBasis(owner, marketId, opens.deposited, opens.withdrawn, atMs, opens.borrowed)
}

/** Books what has ended unseen, oldest first. False while a call may still land. */
export async function settleLandings(chain: ChainDescriptor, owner: string): Promise<boolean> {
  for (const { hash, atMs } of (await landingsOf(owner).read()).toReversed()) {
    const { status } = await lookupTxStatus(chain, hash)
    const isDropped = status === 'missing' && Date.now() - atMs > DROPPED_AFTER_MS
    if (status !== 'success' && status !== 'reverted' && !isDropped) return false
    await settleLanding(owner, hash, status === 'success' && (await hasRun(chain, owner, hash)))
  }
  return true
}

/** A post-quantum account's operation can revert in a transaction that succeeds. */
async function hasRun(chain: ChainDescriptor, owner: string, hash: Hex): Promise<boolean> {
  const { logs } = (await readReceipt(chain, hash)).receipt
  const args = { sender: owner as Hex }
  const [operation] = parseEventLogs({ abi: [USER_OPERATION_EVENT], logs, args })
  return operation?.args.success ?? true
}
