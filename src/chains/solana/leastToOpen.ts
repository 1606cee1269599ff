import type { ChainDescriptor } from '#core/chains/chains.ts'

import { solanaRpc } from './solanaRpc.ts'

const LEAST_LAMPORTS = 890_880n

/** The lamports that an account without data must hold: the least that a first payment to an address can be. */
export async function leastToOpen({ rpcs }: Pick<ChainDescriptor, 'rpcs'>): Promise<bigint> {
  const least = await solanaRpc(rpcs, 'getMinimumBalanceForRentExemption', [0]).catch(() => undefined)
  return Number.isSafeInteger(least) ? BigInt(least as number) : LEAST_LAMPORTS
}
