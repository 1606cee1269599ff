import { collectibles } from '#config/deployment/collectibles.ts'
import { chainById } from '#core/chains/chains.ts'
import { asRecord } from '#lib/asValue.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

import type { NftItem } from './core/nftItem.ts'
import { nftEntries, nftImageLink, nftText } from './nftFields.ts'

const NFT_EXPLORER_CHAINS = ['monad', 'ethereum', 'robinhood', 'base', 'arbitrum', 'stable']

/** The first page of what the network's Blockscout lists. Rejects when it doesn't answer. */
export async function getEvmNfts(
  chainId: string,
  owner: string,
  fetch: Fetch = serviceFetch.explorer,
): Promise<NftItem[]> {
  const chain = chainById(chainId)
  if (!chain || !owner || !NFT_EXPLORER_CHAINS.includes(chainId)) return []
  const explorer = collectibles.blockscouts[chainId] ?? chain.explorer
  if (!explorer) return []
  const url = `${explorer}/api/v2/addresses/${owner}/nft?type=ERC-721,ERC-1155`
  return nftEntries(asRecord(await fetchJson(url, { fetch }))['items']).map((entry) => {
    const token = asRecord(entry['token'])
    const metadata = asRecord(entry['metadata'])
    const tokenId = nftText(entry['id'])
    return {
      chainId,
      chainName: chain.name,
      // Newer Blockscout versions renamed the field.
      contract: nftText(token['address'] ?? token['address_hash']),
      tokenId,
      name: nftText(metadata['name']) || `#${tokenId}`,
      collection: nftText(token['name']) || 'Unknown collection',
      image: nftImageLink(entry['image_url']) ?? nftImageLink(metadata['image']),
      standard: nftText(token['type']) || nftText(entry['token_type']) || 'ERC-721',
    }
  })
}
