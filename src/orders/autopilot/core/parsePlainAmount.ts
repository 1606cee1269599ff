const PLAIN = /^(?:[1-9]\d{0,2}(?:,\d{3})+|\d+)(?:\.\d+)?$/

/** "$1,234.50" → "1234.50", digit for digit. Null for whatever could be read in two ways, such as "12,34" or "0,500". */
export function plainDigits(text: string | undefined): string | null {
  const bare = (text ?? '').trim().replace(/^\$\s*/, '')
  return PLAIN.test(bare) && Number.isFinite(Number(bare.replaceAll(',', '')))
    ? bare.replaceAll(',', '')
    : null
}

export function parsePlainAmount(text: string | undefined): number | null {
  const digits = plainDigits(text)
  return digits === null ? null : Number(digits)
}
