import { asList, asRecord } from '#lib/asValue.ts'
import { askHedged } from '#lib/endpoints.ts'
import { jsonRpc } from '#lib/http/jsonRpc.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

import type { NftItem } from './core/nftItem.ts'
import { nftEntries, nftImageLink, nftText } from './nftFields.ts'

const FUNGIBLE = ['FungibleToken', 'FungibleAsset']

/** The first 200 assets, from the first node that has the Digital Asset Standard's index. Rejects when none answers. */
export async function getSolanaNfts(
  rpcs: readonly string[],
  owner: string,
  fetch: Fetch = serviceFetch.explorer,
): Promise<NftItem[]> {
  if (!owner) return []
  const params = {
    ownerAddress: owner,
    page: 1,
    limit: 200,
    displayOptions: { showCollectionMetadata: true },
  }
  const assets = await askHedged(rpcs, async (url, signal) =>
    nftEntries(asRecord(await jsonRpc(url, 'getAssetsByOwner', params, { fetch, signal }))['items']),
  )
  return assets.map(readAsset).filter(({ standard }) => !FUNGIBLE.includes(standard))
}

function readAsset(asset: Record<string, unknown>): NftItem {
  const content = asRecord(asset['content'])
  const file = asRecord(asList(content['files'])[0])
  const group = asList(asset['grouping'])
    .map(asRecord)
    .find((one) => one['group_key'] === 'collection')
  const contract = nftText(group?.['group_value'])
  return {
    chainId: 'solana',
    chainName: 'Solana',
    contract,
    tokenId: nftText(asset['id']),
    name: nftText(asRecord(content['metadata'])['name']) || 'NFT',
    collection: nftText(asRecord(group?.['collection_metadata'])['name']) || contract || 'Solana NFT',
    image:
      nftImageLink(asRecord(content['links'])['image']) ??
      nftImageLink(file['cdn_uri']) ??
      nftImageLink(file['uri']),
    standard: nftText(asset['interface']) || 'NFT',
  }
}
