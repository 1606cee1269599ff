import { formatCompactAmount } from '#lib/format/amount.ts'

/** The ends of a full range read as 0 and ∞. */
export function priceText(price: number): string {
  if (!Number.isFinite(price) || price <= 0) return '—'
  if (price >= 1e9) return '∞'
  if (price < 1e-9) return '0'
  return price.toLocaleString('en-US', { maximumSignificantDigits: price < 1 ? 4 : 6 })
}

/** A pool's liquidity in whole tokens: the geometric mean of what it holds of both, were its range full. */
export const liquidityText = (liquidity: bigint, [one, other]: readonly { decimals: number }[]): string =>
  formatCompactAmount(Number(liquidity) / 10 ** (((one?.decimals ?? 0) + (other?.decimals ?? 0)) / 2))

export const feePercent = (fee: number): number => fee / 10_000
