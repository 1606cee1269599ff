import type { IconName } from '#app/ui/icons.ts'
import type { NftTile } from '#app/ui/NftGrid.tsx'

import type { NftItem } from './core/nftItem.ts'

export function nftTiles(items: readonly NftItem[]): NftTile[] {
  // Sources may repeat an id, and React needs a key of its own for each tile.
  const seen = new Map<string, number>()
  return items.map(({ chainId, chainName, contract, tokenId, name, collection, image, standard }) => {
    const id = `${chainId}:${contract}:${tokenId}`
    const repeats = seen.get(id) ?? 0
    seen.set(id, repeats + 1)
    const art = { imageUrl: image ?? undefined, icon: iconOf(standard) }
    return { id: `${id}:${repeats}`, name, collection, network: chainName, ...art }
  })
}

const iconOf = (standard: string): IconName =>
  standard === 'Rare Sat' ? 'gem' : standard === 'Ordinal' ? 'bitcoin' : 'nfts'
