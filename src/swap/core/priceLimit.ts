// The prices that conditional orders promised, while their trades wait for the person to make them.

import { type Asset, isSameAsset } from '#core/chains/nativeToken.ts'

export interface PriceLimit extends Asset {
  /** The least dollars for one of the coin in a sale, the most in a buy. */
  readonly usd: number
  readonly isSale: boolean
}

/** Fees and the last digits of a price are no broken promise. */
const SPARE = 1.01

let limits: readonly PriceLimit[] = []

export function setPriceLimits(next: readonly PriceLimit[]): void {
  limits = next
}

interface Side {
  readonly asset: Asset
  readonly amount: number
  readonly usd: number | null
}

export function missedLimit(pay: Side, out: Side): (PriceLimit & { readonly price: number }) | undefined {
  for (const limit of limits) {
    const [coin, other] = limit.isSale ? [pay, out] : [out, pay]
    if (!isSameAsset(limit, coin.asset) || other.usd === null || !coin.amount) continue
    const price = other.usd / coin.amount
    if (limit.isSale ? price * SPARE < limit.usd : price > limit.usd * SPARE) return { ...limit, price }
  }
  return undefined
}
