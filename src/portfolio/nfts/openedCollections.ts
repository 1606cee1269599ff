import { skipToken, useQuery } from '@tanstack/react-query'

import { queryClient } from '#app/storage/queryClient.ts'
import { collectibles } from '#config/deployment/collectibles.ts'

import type { NftItem } from './core/nftItem.ts'

const keyOf = (accountId: string) => ['nfts', 'opened', accountId]
const collectionOf = ({ chainId, contract, collection }: NftItem) => `${chainId}:${contract || collection}`

export const noteOpened = (accountId: string, items: readonly NftItem[]): void =>
  void queryClient.setQueryData<string[]>(keyOf(accountId), [...new Set(items.map(collectionOf))])

const GATEWAYS = [collectibles.ipfsGateway, collectibles.arweaveGateway, collectibles.ordinalsContent]

/**
 * Home draws NFTs unasked. A picture on its sender's own server would tell them the owner's internet address each time, so it
 * is left out until the person has opened its collection.
 */
export function useHomePictures(accountId: string): (item: NftItem) => NftItem {
  const { data = [] } = useQuery<string[]>({
    queryKey: keyOf(accountId),
    queryFn: skipToken,
    gcTime: Infinity,
  })
  return (item) => {
    const isNeutral = ['data:', ...GATEWAYS.map((host) => `${host}/`)].some((start) =>
      item.image?.startsWith(start),
    )
    return isNeutral || data.includes(collectionOf(item)) ? item : { ...item, image: null }
  }
}
