import type { Near, NearChain } from '#world/coins/near/chain.ts'
import type { Ground } from '#world/ground.ts'

/** NEAR's ledger, for features and tests that add tokens and contracts to it. */
export function setUp(ground: Ground): Near {
  return (ground.chain('near') as NearChain).near
}
