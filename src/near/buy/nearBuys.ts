import { nearKeys } from '#config/storageKeys/near.ts'
import { type RecordList, recordList } from '#lib/recordList.ts'
import { UserError } from '#lib/UserError.ts'
import { withLockIfFree } from '#lib/withLock.ts'

import {
  isNearBuyRecord,
  isUnfinished,
  type NearBuyRecord,
  type NearBuyStatus,
} from './core/nearBuyRecord.ts'
import { buyFlowT as t } from './flowTexts.ts'

export function nearBuys(accountId: string): RecordList<NearBuyRecord> {
  return recordList({
    key: nearKeys.buys + accountId,
    keep: 30,
    idOf: ({ depositAddress }) => depositAddress,
    isItem: isNearBuyRecord,
    isSettled: (record) => !isUnfinished(record),
  })
}

/** One store transaction. With `expected` it refuses a record that has another status by now. */
export function updateNearBuy(
  accountId: string,
  depositAddress: string,
  patch: Partial<NearBuyRecord>,
  expected?: readonly NearBuyStatus[],
): Promise<void> {
  return nearBuys(accountId).change((records) => {
    const stored = records.find((record) => record.depositAddress === depositAddress)
    if (expected && !(stored && expected.includes(stored.status))) throw new UserError(t('changed'))
    return records.map((record) => (record === stored ? { ...record, ...patch } : record))
  })
}

export const buyLockName = (depositAddress: string): string => `zelvar-near-buy:${depositAddress}`

const runningHere = new Set<string>()

/** Throws at once while this or another window works on the same buy. */
export function runBuyExclusive<Result>(
  depositAddress: string,
  work: () => Promise<Result>,
): Promise<Result> {
  const run = () => {
    runningHere.add(depositAddress)
    return work().finally(() => runningHere.delete(depositAddress))
  }
  return withLockIfFree(buyLockName(depositAddress), run, () => {
    throw new UserError(t(runningHere.has(depositAddress) ? 'running' : 'runningElsewhere'))
  })
}
