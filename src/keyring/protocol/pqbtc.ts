import type { GrindJob } from '#core/pq/bitcoin/search/GrindJob.ts'
import type {
  PqbtcBump,
  PqbtcBumpRequest,
  PqbtcKeyInfo,
  PqbtcKeyRef,
  PqbtcKeyStatus,
  PqbtcLevel,
  PqbtcLevelInfo,
  PqbtcNetwork,
  PqbtcPlan,
  PqbtcPlanRef,
  PqbtcScanReport,
  PqbtcSignedSpend,
  PqbtcSpendRequest,
} from '#core/pq/bitcoin/vaultRecords.ts'

import type { Family } from './Family.ts'

/** The post-quantum Bitcoin vault. Each of its keys signs one transaction and never another. */
export interface PqbtcMethods {
  pqbtcLock(accountId: string, ref: PqbtcKeyRef): PqbtcKeyInfo
  pqbtcLevels(accountId: string): PqbtcLevelInfo[]
  /** At most 64 keys. */
  pqbtcStatus(
    accountId: string,
    network: PqbtcNetwork,
    level: PqbtcLevel,
    start: number,
    count: number,
  ): PqbtcKeyStatus[]
  /** The highest index that was ever handed out, or -1. */
  pqbtcHighWater(accountId: string, network: PqbtcNetwork, level: PqbtcLevel): number
  /** Hands out a key for receiving. */
  pqbtcIssue(accountId: string, ref: PqbtcKeyRef): PqbtcKeyInfo
  /** Takes over what a scan found. `conflicts` are the indices whose spend is not the one that was signed here. */
  pqbtcReconcile(
    accountId: string,
    network: PqbtcNetwork,
    level: PqbtcLevel,
    report: readonly PqbtcScanReport[],
  ): { conflicts: number[] }
  pqbtcPlan(accountId: string, request: PqbtcSpendRequest): PqbtcPlan
  pqbtcCancelPlan(accountId: string, ref: PqbtcPlanRef): void
  pqbtcJob(accountId: string, ref: PqbtcPlanRef, nonce: number): GrindJob
  /** The first of at most 65,536 locktimes that solves the planned spend. */
  pqbtcCheck(
    accountId: string,
    ref: PqbtcPlanRef,
    nonce: number,
    candidates: readonly number[],
  ): number | null
  signPqbtcSpend(accountId: string, ref: PqbtcPlanRef, nonce: number, locktime: number): PqbtcSignedSpend
  /** The spend that the key has signed, again. */
  pqbtcResend(accountId: string, ref: PqbtcKeyRef): PqbtcSignedSpend | null
  /** The account's ordinary address, whose coins pay for faster spends. */
  pqbtcFeeAddress(accountId: string, network: PqbtcNetwork): string
  signPqbtcBump(accountId: string, request: PqbtcBumpRequest): PqbtcBump
}

export const pqbtc: Family<PqbtcMethods> = {
  pqbtcLock: ['open', 2],
  pqbtcLevels: ['open', 1],
  pqbtcStatus: ['open', 5],
  pqbtcHighWater: ['open', 3],
  pqbtcIssue: ['open', 2],
  pqbtcReconcile: ['open', 4],
  pqbtcPlan: ['open', 2],
  pqbtcCancelPlan: ['open', 2],
  pqbtcJob: ['open', 3],
  pqbtcCheck: ['open', 4],
  signPqbtcSpend: ['gated', 4],
  pqbtcResend: ['open', 2],
  pqbtcFeeAddress: ['open', 2],
  signPqbtcBump: ['gated', 2],
}
