// Every operation that an account has handed to the sponsor within the last hour. None expires and the sponsor can include
// it whenever it likes, so it is stored before it leaves, for every tab and across a reload.

import { chainsKeys } from '#config/storageKeys/chains.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { isRecord } from '#lib/isRecord.ts'
import { recordList } from '#lib/recordList.ts'

const PENDING_OP_TTL_MS = 3_600_000
/** Home may look for the end of a payment only days later. */
const KEPT_MS = 30 * 24 * PENDING_OP_TTL_MS

export interface SponsoredOp {
  readonly userOpHash: Hex
  readonly sender: Hex
  readonly nonce: bigint
  /** Equal for operations that make the same calls. */
  readonly callDigest: Hex
  readonly atMs: number
  /** The head just before it left. */
  readonly sinceBlock: bigint | undefined
  /** Transactions that were sent to use up its nonce. */
  readonly cancels: readonly Hex[]
  /** When its result or its cancel was read. */
  readonly settledAtMs?: number
}

export function pendingGaslessOps(sender: string) {
  const list = recordList<SponsoredOp>({
    key: chainsKeys.sponsoredOps + sender.toLowerCase(),
    keep: Infinity,
    idOf: ({ userOpHash }) => userOpHash,
    isItem: (value): value is SponsoredOp => isRecord(value) && typeof value['nonce'] === 'bigint',
  })
  const changeNonce = (nonce: bigint, change: (op: SponsoredOp) => SponsoredOp) =>
    list.change((ops) => ops.map((op) => (op.nonce === nonce ? change(op) : op)))

  return {
    /** Newest first. */
    read: async () => (await list.read()).filter(isRecent),
    find: async (userOpHash: string) => (await list.read()).find((op) => op.userOpHash === userOpHash),
    add: (op: SponsoredOp) => list.change((ops) => [op, ...ops.filter(isKept)]),
    noteCancel: (nonce: bigint, hash: Hex) =>
      changeNonce(nonce, (op) => ({ ...op, cancels: [...op.cancels, hash] })),
    /** If this write is lost, the next payment reads the result once more. */
    settle: (nonce: bigint) =>
      changeNonce(nonce, (op) => ({ settledAtMs: Date.now(), ...op })).catch(() => undefined),
  }
}

export const isRecent = ({ atMs }: SponsoredOp): boolean => Date.now() - atMs <= PENDING_OP_TTL_MS
const isKept = ({ atMs }: SponsoredOp) => Date.now() - atMs <= KEPT_MS
