import { asUnits } from './asUnits.ts'

/** A balance from an outside answer, where a missing field means none. Anything else that is no amount throws. */
export function reportedUnits(value: unknown): bigint {
  const units = asUnits(value ?? 0)
  if (units === undefined) throw new TypeError('The service reports an unreadable amount.')
  return units
}
