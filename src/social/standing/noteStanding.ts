import type { Hex } from '#lib/encoding/hex.ts'

import type { Standing } from './standing.ts'

/** Celebrates what is new since the address was last seen, and remembers it. */
export function noteStanding(address: Hex, standing: Standing): void {
  throw new Error(`Not built yet: ${address} ${standing.xp}`)
}

/** After the person has posted. Never throws. */
export async function recheckStanding(address: Hex | undefined): Promise<void> {
  throw new Error(`Not built yet: ${address}`)
}
