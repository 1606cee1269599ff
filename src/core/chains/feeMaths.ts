// For features that take the service fee outside a route: staking, fixed-yield trades, the bridge into Monad.

import { FEE_BPS, feeOf } from './fees.ts'

export function afterFee(amount: bigint, bps: number = FEE_BPS): bigint {
  return amount - feeOf(amount, bps)
}

/** For showing only. */
export function afterFeeUi(amount: number, bps: number = FEE_BPS): number {
  return Number.isFinite(amount) && amount > 0 ? (amount * (10_000 - bps)) / 10_000 : 0
}

export function splitDeposit(amount: bigint, bps: number = FEE_BPS): { depositRaw: bigint; feeRaw: bigint } {
  return { depositRaw: afterFee(amount, bps), feeRaw: feeOf(amount, bps) }
}

export interface Trade {
  readonly side: 'buy' | 'sell'
  readonly spendToken: string
  readonly receiveToken: string
  readonly amountRaw: bigint
  /** The address that stands for the chain's coin at the venue. */
  readonly native: string
  readonly bps?: number
}

export type TradeFeePlan = { readonly token: string; readonly quoteAmountRaw: bigint } & (
  | { readonly side: 'input'; readonly basisRaw: bigint; readonly feeRaw: bigint }
  | { readonly side: 'output' }
)

/** A buy pays the fee out of what it spends; a sell out of what it receives, measured after the trade. */
export function planTradeFee({
  side,
  spendToken,
  receiveToken,
  amountRaw,
  native,
  bps,
}: Trade): TradeFeePlan {
  const named = (token: string) => (token.toLowerCase() === native.toLowerCase() ? 'native' : token)
  if (side === 'sell') return { side: 'output', token: named(receiveToken), quoteAmountRaw: amountRaw }
  const { depositRaw, feeRaw } = splitDeposit(amountRaw, bps)
  return { side: 'input', token: named(spendToken), basisRaw: amountRaw, quoteAmountRaw: depositRaw, feeRaw }
}

/** The rails that a bridge asks for quotes: intents alone wherever they serve the coin. */
export function railsFor<Rail extends string>(rails: readonly Rail[], intentsOnly = false): Rail[] {
  const intents = rails.find((rail) => rail === 'intents')
  return intents ? [intents] : rails.filter((rail) => !intentsOnly || rail === 'hop')
}

/** The quote with the largest output above 0, the earlier one on a tie. */
export function bestRail<Quote extends { readonly out: number }>(
  quotes: readonly Quote[],
): Quote | undefined {
  return quotes.filter(({ out }) => out > 0).toSorted((a, b) => b.out - a.out)[0]
}
