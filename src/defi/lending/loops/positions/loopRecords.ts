// What only this device knows of a loop. A browser that refuses to store leaves the position untracked.

import { lendingKeys } from '#config/storageKeys/lending.ts'
import { addToBasis, basisOf, type LoopBasis } from '#defi/lending/loops/core/loopBasis.ts'
import { asNumber } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'

const keyOf = (prefix: string) => (owner: string, marketId: string) =>
  `${prefix}:${owner}:${marketId}`.toLowerCase()
const basisKey = keyOf(lendingKeys.loopBasis)
const openedAtKey = keyOf(lendingKeys.loopOpened)
const marketIdKey = (collateral: string) => `${lendingKeys.loopMarketId}:${collateral}`.toLowerCase()

export const readBasis = (owner: string, marketId: string): LoopBasis | undefined =>
  attempt(() => basisOf(JSON.parse(localStorage.getItem(basisKey(owner, marketId)) ?? 'null')))

export function recordBasis(
  owner: string,
  marketId: string,
  deposited: number,
  withdrawn: number,
  now = Date.now(),
  borrowed?: number,
): void {
  const basis = addToBasis(readBasis(owner, marketId), deposited, withdrawn, now, borrowed)
  attempt(() => localStorage.setItem(basisKey(owner, marketId), JSON.stringify(basis)))
}

export function clearBasis(owner: string, marketId: string): void {
  attempt(() => localStorage.removeItem(basisKey(owner, marketId)))
}

export function recordOpenedAt(owner: string, marketId: string, now = Date.now()): void {
  attempt(() => localStorage.setItem(openedAtKey(owner, marketId), String(Math.floor(now / 1_000))))
}

/** In seconds. */
export function readOpenedAt(owner: string, marketId: string): number | undefined {
  const seconds = asNumber(attempt(() => localStorage.getItem(openedAtKey(owner, marketId)))) ?? 0
  return seconds > 0 ? seconds : undefined
}

/** The snapshot's id of a Neverland market, for when a later one leaves it out: its records are kept under that. */
export function rememberMarketId(collateral: string, id: string): void {
  attempt(() => localStorage.setItem(marketIdKey(collateral), id))
}

export const rememberedMarketId = (collateral: string): string | undefined =>
  attempt(() => localStorage.getItem(marketIdKey(collateral))) ?? undefined
