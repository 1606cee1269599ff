// Operations that were signed and may still land. A signature is good for ten minutes, whoever submits it, so each is
// stored before it leaves, for every tab and across a reload.

import { pqKeys } from '#config/storageKeys/pq.ts'
import type { PqNetwork } from '#core/pq/pqNetworks.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { asList } from '#lib/asValue.ts'
import { isRecord } from '#lib/isRecord.ts'
import { kvStore } from '#lib/kvStore.ts'
import { recordList } from '#lib/recordList.ts'

export interface PqPendingRecord {
  readonly net: PqNetwork
  readonly sender: Hex
  readonly userOpHash: Hex
  /** With the entry point. At most one operation of each nonce can land. */
  readonly nonce: bigint
  /** Equal for operations that do the same. */
  readonly callDigest: Hex
  /** Unix seconds of the chain's clock. */
  readonly validUntil: number
  /** The newest block when it was signed. */
  readonly sinceBlock: bigint
  readonly txHash?: Hex
}

const isOperation = (value: unknown): value is PqPendingRecord =>
  isRecord(value) && typeof value['nonce'] === 'bigint'

/** Those of one account, newest first. They all have the same nonce. */
export function pqOperations(sender: Hex) {
  const list = recordList<PqPendingRecord>({
    key: pqKeys.operations + sender.toLowerCase(),
    keep: Infinity,
    idOf: ({ userOpHash }) => userOpHash,
    isItem: isOperation,
  })
  return {
    read: list.read,
    add: (operation: PqPendingRecord) =>
      list.change((items) => [operation, ...items.filter(({ nonce }) => nonce === operation.nonce)]),
    sentIn: (userOpHash: Hex, txHash: Hex) => list.patch(userOpHash, (item) => ({ ...item, txHash })),
    /** If this write is lost, the next operation finds the result once more. */
    forget: (userOpHash: Hex) =>
      list.change((items) => items.filter((one) => one.userOpHash !== userOpHash)).catch(() => undefined),
  }
}

/** One of whichever account. Nothing once the next operation has settled it. */
export async function findPqOperation(userOpHash: string): Promise<PqPendingRecord | undefined> {
  const lists = await kvStore.all(pqKeys.operations)
  return lists
    .flatMap(asList)
    .find((one): one is PqPendingRecord => isOperation(one) && one.userOpHash === userOpHash)
}
