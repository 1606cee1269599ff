import { normalizeAmountText } from './amountInput.ts'

interface Figure {
  /** Plain decimal text for a field. */
  readonly amount: string
  /** As it was written, in capitals; "USD" for a dollar sign, empty without one. */
  readonly unit: string
}

/** "95k" is no 95. "5 M" are five of the coin M. */
const FIGURE = /^(\$?)\s*((?:\d[\d.,]*)|[.,]\d+)(?!(?:[kmb]|bn)$)\s*((?!e\d+$)[a-z]\w*)?$/i

/** What an agent wrote for a price, a size or an amount: "$1,000", "0,5", "0.0382 USDC". Nothing for any other text. */
export function proposedFigure(text = ''): Figure | undefined {
  const [, sign, digits, word = ''] = FIGURE.exec(text.trim()) ?? []
  const [amount, unit] = [normalizeAmountText(digits), word.toUpperCase()]
  // Nor are "$95 thousand" 95 dollars.
  if (!amount || (sign && unit && !isDollarUnit(unit))) return undefined
  return { amount, unit: sign ? 'USD' : unit }
}

/** A price is in dollars or in a coin worth one. "5 cents" are no 5. */
export function proposedPrice(text?: string): string {
  const { amount = '', unit = '' } = proposedFigure(text) ?? {}
  return !unit || isDollarUnit(unit) ? amount : ''
}

/** The same as text for a field that counts `coin`: "5 USDC" are 5 of USDC, and nothing of MON. Words such as "all" stay. */
export function proposedAmount(text: string, coin: string): string {
  const figure = proposedFigure(text)
  if (!figure) return text
  const { amount, unit } = figure
  const isMeant =
    !unit || unit === coin.toUpperCase() || (isDollarUnit(unit) && isDollarUnit(coin.toUpperCase()))
  return isMeant ? amount : ''
}

export const isDollarUnit = (unit: string): boolean => /^(?:USD[CT]?|AUSD|DOLLARS?)$/.test(unit)
