import { QueryClientProvider } from '@tanstack/react-query'
import { cleanup, render } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'

import { queryClient } from '#app/storage/queryClient.ts'
import { collectibles } from '#config/deployment/collectibles.ts'
import type { NftItem } from '#portfolio/nfts/core/nftItem.ts'
import { noteOpened } from '#portfolio/nfts/openedCollections.ts'

import { Collectibles } from './Collectibles.tsx'

afterEach(cleanup)

const nft = (contract: string, image: string): NftItem => ({
  chainId: 'monad',
  chainName: 'Monad',
  contract,
  tokenId: '1',
  name: `Owl ${contract}`,
  collection: 'Owls',
  image,
  standard: 'ERC-721',
})
const SENT = nft('0x1', 'https://stranger.example/pixel.png')
const PINNED = nft('0x2', `${collectibles.ipfsGateway}/ipfs/QmA`)

test('home asks no stranger’s server for a picture before the person has opened its collection', () => {
  const pictures = () => {
    render(
      <QueryClientProvider client={queryClient}>
        <Collectibles accountId="a" nfts={[SENT, PINNED]} onOpen={() => undefined} />
      </QueryClientProvider>,
    )
    const urls = [...document.querySelectorAll('img')].map((image) => image.getAttribute('src'))
    cleanup()
    return urls
  }
  expect(pictures()).toEqual([PINNED.image])
  noteOpened('a', [SENT])
  expect(pictures()).toEqual([SENT.image, PINNED.image])
})
