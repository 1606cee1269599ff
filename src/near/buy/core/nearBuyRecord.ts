import { isRecord } from '#lib/isRecord.ts'

export type NearBuyStatus = 'deposit' | 'bridging' | 'arrived' | 'buying' | 'bought' | 'failed' | 'refunded'

/** One buy through NEAR Intents. A stored format; base units are decimal text. */
export interface NearBuyRecord {
  readonly depositAddress: string
  readonly tokenId: string
  readonly symbol: string
  readonly decimals: number
  readonly slippageBps: number
  /** "25 USDC" */
  readonly paid: string
  readonly createdAt: number
  /** ISO time. */
  readonly deadline?: string
  readonly status: NearBuyStatus
  /** The NEAR that the live quote delivers. */
  readonly expectedYocto: string
  /** Free NEAR and wNEAR just before the deposit: what arrives is measured against them. */
  readonly nearBefore: string
  readonly wnearBefore: string
  /** The reviewed price limit: at least `minOutRaw` for `buyNear`. */
  readonly minOutRaw?: string
  readonly buyNear?: string
  /** Each stored before its broadcast, so a record without one has sent none. */
  readonly depositTx?: string
  readonly buyTx?: string
  /** Why it closed as failed or refunded. */
  readonly note?: string | undefined
  /** The network whose nodes refused `depositTx`. One of them may have passed it on all the same. */
  readonly refusedOn?: string | undefined
}

export const OPEN_STATUSES: readonly NearBuyStatus[] = ['deposit', 'bridging', 'arrived']

export const isOpenNearBuy = ({ status }: NearBuyRecord): boolean => OPEN_STATUSES.includes(status)

export const isUnfinished = (record: NearBuyRecord): boolean =>
  isOpenNearBuy(record) || record.status === 'buying'

export function isNearBuyRecord(value: unknown): value is NearBuyRecord {
  return isRecord(value) && typeof value['depositAddress'] === 'string'
}
