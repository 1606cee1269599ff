import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

export const ADDRESS_FORM = /^0x[0-9a-f]{40}$/
export const BRETHEL_ID_FORM = /^0x[0-9a-f]{64}$/

export function lowerForm(value: unknown, pattern: RegExp): Hex | undefined {
  const lowered = typeof value === 'string' ? value.toLowerCase() : ''
  return pattern.test(lowered) ? (lowered as Hex) : undefined
}

export function requireLowerForm(value: unknown, pattern: RegExp, what: string): Hex {
  const lowered = lowerForm(value, pattern)
  if (!lowered) throw new UserError(`Not ${what}`)
  return lowered
}
