import type { LoopMarket } from '#defi/lending/loops/core/LoopMarket.ts'

export type MarketChange = Partial<Omit<LoopMarket, 'collateral' | 'debt'>> & {
  collateral?: Partial<LoopMarket['collateral']>
  debt?: Partial<LoopMarket['debt']>
}

/** For tests: 10% staked against 4% borrowed, without costs or limits. */
export const sampleMarket = ({ collateral, debt, ...change }: MarketChange = {}): LoopMarket => ({
  id: 'sample',
  protocol: 'Sample',
  protocolTier: 1,
  label: 'shMON / WMON',
  family: 'lst-mon',
  collateral: {
    symbol: 'shMON',
    address: `0x${'1'.repeat(40)}`,
    yieldApr: 0.1,
    supplyApr: 0,
    incentiveApr: 0,
    mintCostBps: 0,
    instantExit: [],
    redeemDelayHours: 24,
    ...collateral,
  },
  debt: {
    symbol: 'WMON',
    address: `0x${'2'.repeat(40)}`,
    borrowApr: 0.04,
    incentiveApr: 0,
    available: 1e9,
    ...debt,
  },
  ltv: 0.85,
  lltv: 0.9,
  oracle: 'market',
  oraclePrice: 1,
  fairPrice: 1,
  collateralCapRemaining: Infinity,
  flashFeeBps: 0,
  ...change,
})
