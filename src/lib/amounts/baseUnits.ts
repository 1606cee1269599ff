/** Why a typed amount is none: nothing typed, no plain decimal number, or more decimals than the token has. */
export type AmountFault = 'empty' | 'unreadable' | 'tooFine'

/** The base units that a typed amount names, exactly. What the token can't hold is refused, never rounded. */
export function parseAmount(text: string, decimals: number): bigint | AmountFault {
  const typed = text.trim()
  if (typed === '') return 'empty'
  const [, whole = '', fraction = ''] = /^(\d*)(?:\.(\d*))?$/.exec(typed) ?? []
  if (whole + fraction === '') return 'unreadable'
  const digits = fraction.replace(/0+$/, '')
  if (digits.length > decimals) return 'tooFine'
  return BigInt(whole + digits.padEnd(decimals, '0'))
}

/** Base units as a plain decimal text, for amount fields and for services. After `places` decimals it is cut, never rounded. */
export function amountText(raw: bigint, decimals: number, places = decimals): string {
  const digits = String(raw < 0n ? -raw : raw).padStart(decimals + 1, '0')
  const point = digits.length - decimals
  const fraction = digits.slice(point, point + places).replace(/0+$/, '')
  const text = fraction ? `${digits.slice(0, point)}.${fraction}` : digits.slice(0, point)
  return raw < 0n && /[1-9]/.test(text) ? `-${text}` : text
}
