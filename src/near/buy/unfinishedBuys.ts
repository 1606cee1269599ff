import { getNearTxStatus } from '#chains/near/nearTxStatus.ts'
import { isLockHeld } from '#lib/withLock.ts'
import { usedAmount } from '#near/swap/core/nearSwapRoute.ts'

import { isUnfinished, type NearBuyRecord } from './core/nearBuyRecord.ts'
import { markBought } from './finishIntentsBuy.ts'
import { buyLockName, nearBuys, runBuyExclusive, updateNearBuy } from './nearBuys.ts'

/** Where the money of an unfinished buy is. The last three are those of a swap that was interrupted. */
export type Whereabouts =
  | 'unpaid'
  | 'unconfirmed'
  | 'bridging'
  | 'arrived'
  | 'running'
  | 'bought'
  | 'notBought'
  | 'unknown'

export interface UnfinishedBuy {
  readonly record: NearBuyRecord
  readonly whereabouts: Whereabouts
}

export async function readUnfinishedBuys(accountId: string, tokenId: string): Promise<UnfinishedBuy[]> {
  const records = (await nearBuys(accountId).read()).filter(
    (one) => one.tokenId === tokenId && isUnfinished(one),
  )
  return Promise.all(
    records.map(async (record) => ({ record, whereabouts: await whereaboutsOf(accountId, record) })),
  )
}

async function whereaboutsOf(accountId: string, record: NearBuyRecord): Promise<Whereabouts> {
  const { status, depositTx, buyTx } = record
  if (status === 'deposit') return depositTx ? 'unconfirmed' : 'unpaid'
  if (status === 'bridging' || status === 'arrived') return status
  if (await isLockHeld(buyLockName(record.depositAddress))) return 'running'
  if (!buyTx) return 'notBought'
  const result = await getNearTxStatus(buyTx, accountId).catch(() => 'missing' as const)
  if (typeof result === 'string') return 'unknown'
  // The input was wNEAR, which has no tax: any amount that the exchange kept was swapped.
  return result.failure !== undefined || usedAmount(result.value) === 0n ? 'notBought' : 'bought'
}

/** Closes a buy whose swap was interrupted. Throws while a window is still at work on it. */
export function dismissBuy(accountId: string, { record, whereabouts }: UnfinishedBuy): Promise<void> {
  const { depositAddress, buyTx } = record
  const dismissed = { status: 'failed', note: 'dismissed after an interrupted swap' } as const
  return runBuyExclusive(depositAddress, () =>
    whereabouts === 'bought' && buyTx
      ? markBought(accountId, record, buyTx)
      : updateNearBuy(accountId, depositAddress, dismissed, ['buying']),
  )
}
