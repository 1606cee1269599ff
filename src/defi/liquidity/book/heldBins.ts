// Bins can't be listed by owner, and the price moves away from them. The wallet remembers where it has put or seen any.

import type { Address } from 'viem'

import { liquidityKeys } from '#config/storageKeys/liquidity.ts'
import { isRecord } from '#lib/isRecord.ts'
import { recordList } from '#lib/recordList.ts'

export interface HeldBins {
  readonly pool: Address
  readonly low: number
  readonly high: number
}

const binsOf = (owner: Address) =>
  recordList<HeldBins>({
    key: liquidityKeys.heldBins + owner.toLowerCase(),
    keep: 100,
    idOf: ({ pool }) => pool,
    isItem: (item): item is HeldBins =>
      isRecord(item) &&
      typeof item['pool'] === 'string' &&
      Number.isSafeInteger(item['low']) &&
      Number.isSafeInteger(item['high']),
  })

/** Only helps a search, so a store that fails hides no position. */
export const readHeldBins = (owner: Address): Promise<readonly HeldBins[]> =>
  binsOf(owner)
    .read()
    .catch(() => [])

/** Adds to what is remembered of the pool. Never rejects. */
export async function rememberBins(owner: Address, pool: Address, ids: readonly number[]): Promise<void> {
  if (ids.length === 0) return
  const remember = (all: readonly HeldBins[]) => {
    const known = all.find((one) => one.pool === pool)
    const ends = [...ids, ...(known ? [known.low, known.high] : [])]
    const held = { pool, low: Math.min(...ends), high: Math.max(...ends) }
    return [held, ...all.filter((one) => one !== known)]
  }
  await binsOf(owner)
    .change(remember)
    .catch(() => undefined)
}
