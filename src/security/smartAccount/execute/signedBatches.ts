// The batches that a passkey has signed for an account. Whoever holds one can submit it until its nonce is used or its
// deadline has passed, so it is stored before it leaves, for every tab and across a reload.

import { securityKeys } from '#config/storageKeys/security.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { isRecord } from '#lib/isRecord.ts'
import { recordList } from '#lib/recordList.ts'

/** Version 1 has no deadline: such a batch is given up after this. */
const GIVEN_UP_MS = 3_600_000
/** Home may look for the end of a payment only days later. */
const KEPT_MS = 30 * 24 * GIVEN_UP_MS

export interface SignedBatch {
  readonly account: Hex
  readonly nonce: bigint
  /** In seconds. */
  readonly deadline: bigint | undefined
  /** Part of the signature. It stands in the calldata of whichever transaction carries the batch. */
  readonly r: Hex
  readonly atMs: number
  /** The head before it was signed. */
  readonly sinceBlock: bigint | undefined
  /** When its nonce was seen used, and the person was told. */
  readonly settledAtMs?: number
}

export function signedBatches(account: string) {
  const list = recordList<SignedBatch>({
    key: securityKeys.passkeyBatches + account.toLowerCase(),
    keep: Infinity,
    idOf: ({ r }) => r,
    isItem: (value): value is SignedBatch => isRecord(value) && typeof value['nonce'] === 'bigint',
  })
  // If one of these writes is lost, the next payment reads the result once more.
  const tidy = (change: Parameters<typeof list.change>[0]) => list.change(change).catch(() => undefined)
  return {
    /** Newest first. */
    read: async () => (await list.read()).filter(isRecent),
    find: async (r: string) => (await list.read()).find((one) => one.r === r),
    add: (batch: SignedBatch) => list.change((all) => [batch, ...all.filter(isKept)]),
    settle: (nonce: bigint) =>
      tidy((all) => all.map((one) => (one.nonce === nonce ? { settledAtMs: Date.now(), ...one } : one))),
    forget: ({ r }: SignedBatch) => tidy((all) => all.filter((one) => one.r !== r)),
  }
}

export const isRecent = ({ atMs }: SignedBatch): boolean => Date.now() - atMs <= GIVEN_UP_MS
const isKept = ({ atMs }: SignedBatch) => Date.now() - atMs <= KEPT_MS
