import { asText } from '#lib/asValue.ts'

const MAX_UINT256 = 2n ** 256n - 1n

/** Base units, from a decimal or hex text or an exact JSON integer. */
export function asUnits(value: unknown): bigint | undefined {
  const isExact = typeof value === 'bigint' || Number.isSafeInteger(value)
  const text = isExact ? String(value) : asText(value)
  if (!/^(?:\d{1,78}|0x[0-9a-f]{1,64})$/i.test(text)) return undefined
  return BigInt(text) <= MAX_UINT256 ? BigInt(text) : undefined
}
