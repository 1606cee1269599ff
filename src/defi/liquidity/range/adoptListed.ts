import type { Address } from 'viem'

import { LIQUIDITY_CHAIN, V4_CONTRACTS } from '#config/deployment/liquidity.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { getEvmNfts } from '#portfolio/nfts/getEvmNfts.ts'

import { addPositionIds } from './positionIds.ts'

/**
 * Takes up the positions that an explorer lists among the owner's NFTs: made elsewhere, or before this device had the
 * wallet. It is only a hint, since every listing asks the chain who owns them.
 */
export async function adoptListed(owner: Address, fetch?: Fetch): Promise<void> {
  const manager = V4_CONTRACTS.positionManager.toLowerCase()
  const items = await getEvmNfts(LIQUIDITY_CHAIN, owner, fetch)
  const ids = items
    .filter(({ contract, tokenId }) => contract.toLowerCase() === manager && /^\d{1,78}$/.test(tokenId))
    .map(({ tokenId }) => BigInt(tokenId))
  if (ids.length > 0) await addPositionIds(owner, ids)
}
