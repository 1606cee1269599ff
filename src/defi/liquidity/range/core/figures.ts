/** The ends of a full range read as 0 and ∞. */
export function priceText(price: number): string {
  if (!Number.isFinite(price) || price <= 0) return '—'
  if (price >= 1e9) return '∞'
  if (price < 1e-9) return '0'
  return price.toLocaleString('en-US', { maximumSignificantDigits: price < 1 ? 4 : 6 })
}

export const feePercent = (fee: number): number => fee / 10_000
