/** Decimal text to base units; digits beyond `decimals` are cut, where `parseAmount` refuses them. The way back is `amountText`. */
export function toRaw(text: string, decimals: number): bigint {
  if (!/^[\d.]*$/.test(text.trim())) throw new SyntaxError('Not a decimal amount')
  const [whole = '', fraction = ''] = text.trim().split('.')
  return BigInt(whole + fraction.padEnd(decimals, '0').slice(0, decimals))
}
