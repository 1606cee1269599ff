// How far a plan's search has come, so that a reload doesn't begin it anew. Losing it costs time only.

import { pqBitcoinKeys } from '#config/storageKeys/pqBitcoin.ts'
import type { PqbtcPlan } from '#core/pq/bitcoin/vaultRecords.ts'
import { asRecord } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'

type Planned = Pick<PqbtcPlan, 'keyId' | 'planId'>

export interface FoundSpend {
  nonce: number
  locktime: number
}

/**
 * Both ids are in the key, so what was kept under one planId is not read under another.
 */
const nonceKey = ({ keyId, planId }: Planned) => `${pqBitcoinKeys.nonce}${keyId}:${planId}`
const foundKey = ({ keyId, planId }: Planned) => `${pqBitcoinKeys.found}${keyId}:${planId}`

export function storedStartNonce(plan: Planned): number {
  // A missing entry reads as null, which Number turns into 0. That fails the range check, so the
  // search starts at 1, as it does for text or a fraction.
  const nonce = Number(attempt(() => localStorage.getItem(nonceKey(plan))))
  return Number.isInteger(nonce) && nonce >= 1 ? nonce : 1
}

export function keepStartNonce(plan: Planned, nonce: number): void {
  attempt(() => localStorage.setItem(nonceKey(plan), String(nonce)))
}

export function storedFound(plan: Planned): FoundSpend | undefined {
  const stored: unknown = attempt(() => JSON.parse(localStorage.getItem(foundKey(plan)) ?? 'null'))
  const { nonce, locktime } = asRecord(stored)
  // Half a record counts as none: a nonce is of no use without the locktime found for it.
  if (!Number.isInteger(nonce) || !Number.isInteger(locktime)) return undefined
  return { nonce: nonce as number, locktime: locktime as number }
}

/**
 * Writes just these two fields, even if the object passed in carries more.
 */
export function keepFound(plan: Planned, { nonce, locktime }: FoundSpend): void {
  attempt(() => localStorage.setItem(foundKey(plan), JSON.stringify({ nonce, locktime })))
}

/** Once the spend is sent or its plan is dropped. */
export function forgetSearchProgress(plan: Planned): void {
  for (const key of [nonceKey(plan), foundKey(plan)]) attempt(() => localStorage.removeItem(key))
}
