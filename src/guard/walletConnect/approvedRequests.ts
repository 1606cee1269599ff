// The kit keeps a request until its answer is out, and hands it in again after a reload or in another tab. This record
// of what was approved keeps such a request from passing for a new one, and so from being paid twice.

import { guardKeys } from '#config/storageKeys/guard.ts'
import { asRecord } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { readLocalList, writeLocalList } from '#lib/localList.ts'

const KEPT = 50

interface ApprovedRequest {
  readonly key: string
  /** Only while the site hasn't got it. */
  readonly result?: unknown
}

const readAll = () => readLocalList(guardKeys.wcApproved).map(asRecord)

export const approvedRequest = (key: string): Partial<ApprovedRequest> | undefined =>
  readAll().find((one) => one['key'] === key)

export function recordApproved(request: ApprovedRequest): void {
  const others = readAll().filter((one) => one['key'] !== request.key)
  attempt(() => writeLocalList(guardKeys.wcApproved, [request, ...others].slice(0, KEPT)))
}
