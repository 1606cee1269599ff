import { feeOf } from '#core/chains/fees.ts'
import { KURU2_NATIVE, type Kuru2MarketDef } from '#portfolio/kuru/core/kuru2Markets.ts'
import {
  baseAtoms,
  type Kuru2Market,
  type Kuru2MarketParams,
  quoteAtoms,
  type SideToken,
  sideToken,
} from '#portfolio/kuru/core/kuru2Units.ts'

import type { Kuru2OrderCheck } from './checkOrder2.ts'
import type { Kuru2Receipt } from './parseKuru2Receipt.ts'

/** 0.15 MON stay in the wallet for gas when an order takes MON out of it. */
export const GAS_HEADROOM_MON = 150_000_000_000_000_000n

/** The wallet's service fee, in the token that the order needs. */
export interface Kuru2OrderFee extends SideToken {
  readonly basisRaw: bigint
  readonly free: boolean
}

/** Tokenized stocks and funds carry no service fee. */
export const isFeeFreeMarket = ({ kind }: Kuru2MarketDef): boolean => kind === 'stock' || kind === 'etf'

export function kuru2OrderFee(market: Kuru2Market, isBuy: boolean, check: Kuru2OrderCheck): Kuru2OrderFee {
  const free = isFeeFreeMarket(market)
  const basisRaw = isBuy ? check.quote : check.need
  return { ...sideToken(market, check.needAsset), basisRaw: free ? 0n : basisRaw, free }
}

/** What the order did: the part that filled, at its fill prices, and the part that rests. */
export function kuru2FeeBasis(
  { placed, takerFills }: Kuru2Receipt,
  params: Kuru2MarketParams,
  isBuy: boolean,
): bigint {
  return [...takerFills, ...placed].reduce(
    (sum, { price, size }) => sum + (isBuy ? quoteAtoms(price, size, params) : baseAtoms(size, params)),
    0n,
  )
}

/** All that must be in the wallet for an order: the deposit, the service fee and, in MON, the gas. */
export function walletNeed(
  shortfall: bigint,
  { token, basisRaw }: Pick<Kuru2OrderFee, 'token' | 'basisRaw'>,
): bigint {
  const spent = shortfall + feeOf(basisRaw)
  return token === KURU2_NATIVE && spent > 0n ? spent + GAS_HEADROOM_MON : spent
}
