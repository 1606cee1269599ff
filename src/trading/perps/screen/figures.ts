import { UNKNOWN, englishNumber } from '#lib/format/englishNumber.ts'
import { formatUsd } from '#lib/format/usd.ts'

/** A market's price: $96,240.50, $186.2034, $94.120, $0.0000123. It keeps its width while it moves; 0 isn't known. */
export function priceText(price: number | null | undefined): string {
  if (!price) return UNKNOWN
  const digits =
    price < 1
      ? { maximumSignificantDigits: 5 }
      : {
          minimumFractionDigits: price < 10 ? 4 : price < 100 ? 3 : 2,
          maximumFractionDigits: price < 1000 ? 4 : 2,
        }
  return `$${englishNumber(price, digits)}`
}

/** An estimate of a price, such as that of a liquidation, in no finer steps than cents. */
export const aboutText = (price: number | null | undefined): string =>
  price && price >= 1 ? formatUsd(price) : priceText(price)

export const sizeText = (size: number | null): string =>
  size === null ? UNKNOWN : englishNumber(size, { maximumFractionDigits: 8 })

export const fundingText = (rate: number): string => (rate * 100).toFixed(4)
