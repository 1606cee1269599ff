import type { ChainDescriptor } from '#core/chains/chains.ts'

import { evmRoad } from './evmRoad.ts'
import type { Road } from './road.ts'
import { solanaRoad } from './solanaRoad.ts'

/** A further family of networks is a file of its own and a line here. */
export const ROADS: Readonly<Record<ChainDescriptor['kind'], Road>> = {
  evm: evmRoad,
  solana: solanaRoad,
}
