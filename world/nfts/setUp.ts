import type { Ground } from '#world/ground.ts'

import { createCollection } from './collection.ts'
import { blockscoutNfts, digitalAssets, type OnChain, ordiscan, pictures } from './indexers.ts'

/** NFTs on the EVM networks, Solana and Bitcoin, with their indexers and the gateways of their pictures. */
export function setUp({ service, gift }: Ground) {
  const { mint, ownedBy } = createCollection()
  const onChain: OnChain[] = []
  service('blockscout', blockscoutNfts(ownedBy, onChain))
  service('solana', digitalAssets(ownedBy))
  service('ordiscan', (asked) => (asked.path.startsWith('/content/') ? pictures : ordiscan(ownedBy))(asked))
  service('ipfs', pictures)
  service('arweave', pictures)

  /** Four to show, one of them with a lost picture, and two that are spam. */
  const giveEvm = (owner: string) => {
    mint('monad', owner, [
      { name: 'Night Owl #2041', collection: 'Night Owls', image: 'ipfs://QmOwl2041' },
      { name: 'Claim 5,000 USDC at mon-drop.xyz', collection: 'Rewards', image: 'ipfs://QmBait' },
      { name: 'Night Owl #77', collection: 'Night Owls', image: 'ipfs://ipfs/QmOwl77' },
    ])
    mint('base', owner, [
      { name: 'Low Tide', collection: 'Plates', image: 'ar://low-tide' },
      { collection: 'Plates', image: 'ipfs://gone' },
      { name: 'Air\u200Bdrop pass', collection: 'Mystery Box' },
    ])
  }
  const giveSolana = (owner: string) =>
    mint('solana', owner, [
      { name: 'Slow Orbit 12', collection: 'Slow Orbits', image: 'ar://orbit-12' },
      { name: 'You won 3 SOL' },
    ])
  const giveBitcoin = (owner: string) =>
    mint('bitcoin', owner, [{ image: 'inscribed' }, {}, { satributes: ['UNCOMMON', 'PIZZA'] }])

  gift({ form: /^0x[\da-f]{40}$/i, title: 'NFTs, some of them spam', give: giveEvm })
  gift({ form: /^[1-9A-HJ-NP-Za-km-z]{43,44}$/, title: 'an NFT and some spam', give: giveSolana })
  gift({
    form: /^bc1/,
    title: 'inscriptions and a rare sat (any Ordiscan key shows them)',
    give: giveBitcoin,
  })
  /** For a feature with collections of its own, so that the gallery shows them. */
  const list = (collection: OnChain) => void onChain.push(collection)
  return { mint, list, giveEvm, giveSolana, giveBitcoin }
}
