// Amounts are whole tokens; rates and ratios are fractions.

export type Curve = readonly (readonly [number, number])[]
export type LoopAdapter = 'neverland' | 'morpho' | 'euler'

export interface LoopMarket {
  readonly id: string
  readonly protocol: string
  /** 1 is an established protocol. */
  readonly protocolTier: number
  readonly label: string
  readonly family: 'lst-mon' | 'lst-supply' | 'stable' | 'pt'
  readonly collateral: {
    readonly symbol: string
    readonly address: string
    readonly yieldApr: number
    readonly supplyApr: number
    readonly incentiveApr: number
    readonly mintCostBps: number
    /** Size in debt tokens against the cost of selling it at once, in basis points. */
    readonly instantExit: Curve
    readonly redeemDelayHours: number
  }
  readonly debt: {
    readonly symbol: string
    readonly address: string
    readonly borrowApr: number
    readonly incentiveApr: number
    readonly available: number
    /** `points` are utilisation against borrow APR. */
    readonly irm?: { readonly points: Curve; readonly totalSupply: number; readonly totalBorrow: number }
  }
  readonly ltv: number
  readonly lltv: number
  readonly liquidationPenalty?: number
  readonly oracle: 'market' | 'hybrid' | 'exchange-rate'
  /** What one collateral token is worth, in debt tokens. */
  readonly oraclePrice: number
  readonly fairPrice: number
  readonly collateralCapRemaining: number
  readonly flashFeeBps: number
  readonly tvl?: number
  readonly debtUsd?: number
  readonly utilization?: number
  readonly asOf?: number
  /** Without it the market can only be studied. `params` are unchecked until the market is resolved. */
  readonly exec?: {
    readonly adapter: LoopAdapter
    readonly params: Readonly<Record<string, unknown>>
    readonly setup?: readonly unknown[]
    readonly minHoldSec?: number
  }
  readonly notes?: readonly string[]
}

export interface LstRate {
  readonly symbol: string
  /** MON for one token. */
  readonly rate: number
}

export interface LoopSnapshot {
  readonly version: 1
  readonly generatedAt: number
  readonly monUsd: number
  readonly markets: readonly LoopMarket[]
  readonly lsts: readonly LstRate[]
  readonly errors: readonly unknown[]
}

export interface LoopHistoryPoint {
  readonly t: number
  readonly yieldApr: number
  readonly borrowApr: number
  readonly incentiveApr: number
  readonly debtIncentiveApr: number
}

export interface LoopHistory {
  readonly markets: Readonly<Record<string, readonly LoopHistoryPoint[]>>
}
