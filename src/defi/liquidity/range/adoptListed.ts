import type { Address } from 'viem'

import { LIQUIDITY_CHAIN, V4_CONTRACTS } from '#config/deployment/liquidity.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { getEvmNfts } from '#portfolio/nfts/getEvmNfts.ts'

import { addPositionIds } from './positionIds.ts'

/**
 * Takes up positions that were made elsewhere. The explorer's list is only a hint: every listing asks the
 * chain who owns them.
 */
export async function adoptListed(owner: Address, fetch?: Fetch): Promise<void> {
  const manager = V4_CONTRACTS.positionManager.toLowerCase()
  const items = await getEvmNfts(LIQUIDITY_CHAIN, owner, fetch)
  const ids = items
    .filter(({ contract, tokenId }) => contract.toLowerCase() === manager && /^\d{1,78}$/.test(tokenId))
    .map(({ tokenId }) => BigInt(tokenId))
  if (ids.length > 0) await addPositionIds(owner, ids)
}
