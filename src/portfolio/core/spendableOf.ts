import { uiToBaseUnits } from '#lib/amounts/displayNumber.ts'

import type { ExternalHolding } from './externalHolding.ts'

/** Monero's, the one coin that locks what has just arrived. */
const LOCKING_DECIMALS = 12

export function spendableOf({ amount, raw, locked }: ExternalHolding): { max: number; maxRaw?: bigint } {
  const max = Math.max(0, (amount ?? 0) - (locked ?? 0))
  if (raw === undefined) return { max }
  const left = raw - (locked ? uiToBaseUnits(locked, LOCKING_DECIMALS) : 0n)
  return { max, maxRaw: left > 0n ? left : 0n }
}
