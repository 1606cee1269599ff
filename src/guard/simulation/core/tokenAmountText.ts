/** Four decimals, or four significant digits below one. Cut, never rounded. */
export function tokenAmountText(raw: bigint, decimals: number): string {
  if (raw < 0n) return `−${tokenAmountText(-raw, decimals)}`
  const unit = 10n ** BigInt(decimals)
  const whole = raw / unit
  const digits = String(raw % unit).padStart(decimals, '0')
  const fraction = digits.slice(0, whole === 0n ? digits.search(/[1-9]/) + 4 : 4).replace(/0+$/, '')
  return whole.toLocaleString('en-US') + (fraction && `.${fraction}`)
}
