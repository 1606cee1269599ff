import { englishNumber, isKnown, UNKNOWN, type Figure } from './englishNumber.ts'
import { signedText } from './signedText.ts'

/** What something is worth: $1,234.50, $0.00, <$0.01. */
export function formatUsd(usd: Figure): string {
  if (!isKnown(usd)) return UNKNOWN
  if (usd > 0 && usd < 0.01) return '<$0.01'
  return englishNumber(usd, { style: 'currency', currency: 'USD' })
}

/** What was won or lost, to the cent: +$3.46, −$1,235.00, $0.00. */
export const formatGain = (usd: number): string =>
  signedText(usd, (size) => formatUsd(Math.round(size * 100) / 100))

/** The price of one token: $1,234.50, $0.1235, $0.0₆1234. With `plain` small prices keep all their zeros. */
export function formatUsdPrice(price: Figure, { plain = false } = {}): string {
  if (!isKnown(price)) return UNKNOWN
  if (price === 0) return '$0'
  const size = Math.abs(price)
  const digits =
    size >= 0.99995 // four digits would round it to "1"
      ? englishNumber(size, { minimumFractionDigits: 2, maximumFractionDigits: 2 })
      : englishNumber(size, { maximumSignificantDigits: 4 })
  return `${price < 0 ? '-' : ''}$${plain ? digits : countZeros(digits)}`
}

/** Market figures: $1.23M, $1.5k, and a price below a thousand. */
export function formatUsdCompact(usd: Figure): string {
  if (!isKnown(usd)) return UNKNOWN
  const size = Math.abs(usd)
  const sign = usd < 0 ? '-' : ''
  if (size >= 1e9) return `${sign}$${(size / 1e9).toFixed(2)}B`
  if (size >= 1e6) return `${sign}$${(size / 1e6).toFixed(2)}M`
  if (size >= 1e3) return `${sign}$${(size / 1e3).toFixed(1)}k`
  return formatUsdPrice(usd)
}

/** From six zeros on, a small number says how many stand there, since nobody can count them. */
function countZeros(digits: string): string {
  return digits.replace(/^0\.(0{6,})(?=\d)/, (_, zeros: string) => {
    const count = [...String(zeros.length)].map((digit) => '₀₁₂₃₄₅₆₇₈₉'[Number(digit)])
    return `0.0${count.join('')}`
  })
}
