import type { Hex } from '#lib/encoding/hex.ts'

import type { Standing } from './standing.ts'

/** Kept for a minute. `force` reads it anew. */
export async function loadStanding(address: Hex, force = false): Promise<Standing> {
  throw new Error(`Not built yet: ${address} ${force}`)
}
