/** The bin whose raw price is 1. */
const PRICE_CENTER_ID = 2 ** 23
/** The whole of one token's deposit. */
const DISTRIBUTION_ONE = 10n ** 18n

export const LB_SLIPPAGE_BPS = 100
/** Bins on each side of the active one. */
export const LB_WIDTHS = [1, 5, 10, 20] as const
/** In basis points of a position. */
export const REMOVE_PORTIONS = [2500, 5000, 7500, 10_000] as const

export interface BinScale {
  /** Basis points of price from one bin to the next. */
  readonly binStep: number
  readonly decimalsX: number
  readonly decimalsY: number
}

export interface LbBinShare {
  readonly id: number
  readonly shares: bigint
  readonly amountX: bigint
  readonly amountY: bigint
}

export interface RemovalPlan {
  readonly ids: readonly bigint[]
  /** The shares to burn in each. */
  readonly amounts: readonly bigint[]
  readonly amountXMin: bigint
  readonly amountYMin: bigint
}

/** The price of one whole X, in Y. */
export const binPrice = (id: number, { binStep, decimalsX, decimalsY }: BinScale): number =>
  (1 + binStep / 10_000) ** (id - PRICE_CENTER_ID) * 10 ** (decimalsX - decimalsY)

/** From the lowest bin's price to the upper edge of the highest. */
export const binRangePrices = (ids: readonly number[], scale: BinScale) => ({
  low: binPrice(Math.min(...ids), scale),
  high: binPrice(Math.max(...ids) + 1, scale),
})

/** How many bins the price may move within a slippage, given as a fraction. */
export const idSlippageBins = (slippage: number, binStep: number): number =>
  slippage <= 0 ? 0 : Math.max(1, Math.ceil(Math.log(1 + slippage) / Math.log(1 + binStep / 10_000)))

export function portionOf(amount: bigint, bps: number): bigint {
  if (!Number.isInteger(bps) || bps < 0 || bps > 10_000)
    throw new RangeError('Portion must be whole basis points between 0 and 10000.')
  return (amount * BigInt(bps)) / 10_000n
}

export const minAfterSlippage = (amount: bigint): bigint => portionOf(amount, 10_000 - LB_SLIPPAGE_BPS)

/** An even spread: X over the active bin and those above, Y over it and those below. The active bin gets half a share of each. */
export function binDistribution(width: number, hasX: boolean, hasY: boolean) {
  if (!Number.isInteger(width) || width < 0) throw new RangeError('Width must be a whole number of bins.')
  if (!hasX && !hasY) throw new RangeError('Nothing to deposit.')
  const [below, above] = [hasY ? width : 0, hasX ? width : 0]
  const deltaIds = Array.from({ length: below + 1 + above }, (_, at) => BigInt(at - below))
  const each = (2n * DISTRIBUTION_ONE) / BigInt(2 * width + 1)
  const spread = (isDeposited: boolean, direction: bigint) =>
    deltaIds.map((delta) => {
      if (!isDeposited || delta * direction < 0n) return 0n
      return delta === 0n ? DISTRIBUTION_ONE - each * BigInt(width) : each
    })
  return { deltaIds, distributionX: spread(hasX, 1n), distributionY: spread(hasY, -1n) }
}

export const totalOf = (bins: readonly LbBinShare[], amount: 'amountX' | 'amountY'): bigint =>
  bins.reduce((sum, bin) => sum + bin[amount], 0n)

/** Nothing when the portion comes to no share in any bin. */
export function planRemoval(
  bins: readonly LbBinShare[],
  bps: number,
  { activeId, binStep }: { readonly activeId: number; readonly binStep: number },
): RemovalPlan | undefined {
  const taken = bins
    .map(({ id, shares, amountX, amountY }) => ({
      id,
      shares: portionOf(shares, bps),
      amountX: portionOf(amountX, bps),
      amountY: portionOf(amountY, bps),
    }))
    .filter(({ shares }) => shares > 0n)
  if (taken.length === 0) return undefined
  // While the price moves within the slippage, the bins on its way change from one token to the other, each at its own price:
  // a minimum for them would only stop the removal.
  const reach = idSlippageBins(LB_SLIPPAGE_BPS / 10_000, binStep)
  const settled = taken.filter(({ id }) => Math.abs(id - activeId) > reach)
  return {
    ids: taken.map(({ id }) => BigInt(id)),
    amounts: taken.map(({ shares }) => shares),
    amountXMin: minAfterSlippage(totalOf(settled, 'amountX')),
    amountYMin: minAfterSlippage(totalOf(settled, 'amountY')),
  }
}
