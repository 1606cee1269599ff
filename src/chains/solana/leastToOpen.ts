import type { ChainDescriptor } from '#core/chains/chains.ts'
import { asRecord } from '#lib/asValue.ts'

import { solanaRpc } from './solanaRpc.ts'

/** A token account of the newer token program; the older one's are 5 bytes smaller. */
export const TOKEN_ACCOUNT_BYTES = 170

/** The lamports that an account must hold. Without data, that is the least that a first payment to an address can be. */
export async function leastToOpen({ rpcs }: Pick<ChainDescriptor, 'rpcs'>, bytes = 0): Promise<bigint> {
  const least = await solanaRpc(rpcs, 'getMinimumBalanceForRentExemption', [bytes]).catch(() => undefined)
  return Number.isSafeInteger(least) ? BigInt(least as number) : BigInt(128 + bytes) * 6960n
}

/** What Solana keeps for the token account of a coin that the owner has never had. Nothing where that is there, or no node says. */
export async function newPlaceFor(
  chain: Pick<ChainDescriptor, 'rpcs'>,
  owner: string,
  mint: string,
): Promise<bigint> {
  const params = [owner, { mint }, { encoding: 'base64' }]
  const answer = await solanaRpc(chain.rpcs, 'getTokenAccountsByOwner', params).catch(() => undefined)
  const { value: places } = asRecord(answer)
  return Array.isArray(places) && places.length === 0 ? leastToOpen(chain, TOKEN_ACCOUNT_BYTES) : 0n
}
