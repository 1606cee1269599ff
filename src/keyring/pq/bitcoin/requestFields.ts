import { UserError } from '#lib/UserError.ts'

/** Indices of keys and numbers of outputs. */
export function isKeyIndex(value: unknown): value is number {
  return Number.isInteger(value) && (value as number) >= 0 && (value as number) <= 2_147_483_646
}

export function readSatoshis(text: unknown, field: string): bigint {
  if (typeof text !== 'string' || !/^(?:0|[1-9]\d{0,15})$/.test(text)) throw new UserError(`Bad ${field}`)
  return BigInt(text)
}
