import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'

import { collectibles } from '#config/deployment/collectibles.ts'
import { EDITIONS_ADDRESS } from '#config/deployment/social.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { FAULTS } from '#world/faults.ts'
import { createWorld, type World } from '#world/world.ts'

import { isSpamNft } from './core/spamNfts.ts'
import { fetchAllNfts } from './fetchAllNfts.ts'
import { getSolanaNfts } from './getSolanaNfts.ts'
import { nftImageLink } from './nftFields.ts'

test.each<[string, string, boolean, string?]>([
  ['Visit mint-now (dot) xyz', '', true],
  ['Gift', 'owls[.]io', true],
  ['www.owls', '', true],
  ['Owl', 'USDC Voucher', true],
  ['air\u200Bdrop', '', true],
  ['You won', '', true],
  ['Worth $5,000', '', true],
  ['1.5k USDT', '', true],
  ['Up to 500 to 1000', '', true],
  ['XYZ #12 NFT Pass', '', true],
  ['Won 50 points', '', false],
  ['Blue Fox #1234', 'Blue Fox Club', false],
  ['Reclaimed Land 7', 'Solitude', false],
  ['Owl #12', 'Monad Owls', false],
  ['Genesis', 'ZELVAR Rewards', true],
  ['Portrait of Hazel Vargas', 'Faces', false],
  ['ZELVAR edition', 'ZELVAR edition', false, EDITIONS_ADDRESS],
])('%s in "%s" is spam: %s', (name, collection, isSpam, contract = '') => {
  expect(isSpamNft({ name, collection, contract })).toBe(isSpam)
})

test.each([
  ['ipfs://QmA/1.png', `${collectibles.ipfsGateway}/ipfs/QmA/1.png`],
  ['ipfs://ipfs/QmB', `${collectibles.ipfsGateway}/ipfs/QmB`],
  ['ar://abc', `${collectibles.arweaveGateway}/abc`],
  ['https://art.example/1.png', 'https://art.example/1.png'],
  ['data:image/svg+xml,<svg/>', 'data:image/svg+xml,<svg/>'],
  ['http://art.example/1.png', null],
  ['javascript:alert(1)', null],
  ['data:text/html,<p>', null],
  ['/rpc/monad', null],
  [{ url: 'https://art.example' }, null],
])('the picture at %o is loaded from %s', (link, loaded) => {
  expect(nftImageLink(link)).toBe(loaded)
})

test('Solana goes on to a node that has the index, and leaves out fungible assets', async () => {
  const group = { group_key: 'collection', group_value: 'CoLLection' }
  const items = [
    { id: 'coin', interface: 'FungibleToken' },
    { id: 'art', content: { files: [{ cdn_uri: 'https://cdn.example/a', uri: 'https://art.example/a' }] } },
    { id: 'owl', grouping: [{ ...group, collection_metadata: { name: 'Night Owls' } }] },
    { id: 'mole', grouping: [group] },
  ]
  const fetch: Fetch = (url) =>
    Promise.resolve(
      Response.json(url === 'https://plain' ? { error: { code: -32601 } } : { result: { items } }),
    )
  expect(await getSolanaNfts(['https://plain', 'https://indexed'], 'owner', fetch)).toMatchObject([
    { tokenId: 'art', name: 'NFT', collection: 'Solana NFT', image: 'https://cdn.example/a' },
    { tokenId: 'owl', contract: 'CoLLection', collection: 'Night Owls' },
    { tokenId: 'mole', contract: 'CoLLection', collection: 'CoLLection' },
  ])
})

describe('all sources together', () => {
  const OWNER = {
    evmAddress: '0x71C7656EC7ab88b098defB751B7401B5f6d8976F',
    solanaAddress: '7S3P4HxJpyyigGzodYwHtCxZyUQe9JiBMHyRWXArAaKv',
    bitcoinAddress: 'bc1qowner',
  }
  let world: World
  beforeEach(async () => {
    world = await createWorld({ real: [], with: ['nfts'] })
    const { mint, giveBitcoin } = world.feature('nfts')
    mint('base', OWNER.evmAddress, [{}])
    mint('monad', OWNER.evmAddress, [{ name: 'O\u202Ewl', collection: 'Owls' }])
    giveBitcoin(OWNER.bitcoinAddress)
    mint('bitcoin', OWNER.bitcoinAddress, [{ satributes: ['COMMON'] }])
  })
  afterEach(() => {
    vi.useRealTimers()
    world.close()
  })

  test('come in the order of the networks, with defaults for what is missing', async () => {
    const { items, unread } = await fetchAllNfts(OWNER, 'key', [], world.fetch)
    expect(unread).toEqual([])
    expect(items.map(({ name, collection, image }) => [name, collection, image !== null])).toEqual([
      ['Owl', 'Owls', false],
      ['#1', 'Unknown collection', false],
      ['Inscription #3', 'Bitcoin Ordinal', true],
      ['Inscription #4', 'Bitcoin Ordinal', false],
      ['UNCOMMON · PIZZA', 'Rare sat', false],
    ])
    expect(items[0]?.contract).toMatch(/^0x[\da-f]{40}$/)
  })

  test.each([
    ['a key', OWNER, ''],
    ['an address', { ...OWNER, bitcoinAddress: '' }, 'key'],
  ])('ask Ordiscan nothing without %s', async (_, owner, key) => {
    world.fault('ordiscan', { ...FAULTS.busy, times: Infinity })
    expect((await fetchAllNfts(owner, key, [], world.fetch)).unread).toEqual([])
  })

  test('a silent one is named after its time limit, and keeps what it gave before', async () => {
    const before = await fetchAllNfts(OWNER, 'key', [], world.fetch)
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    const onlyBaseIsSilent: Fetch = (url) =>
      typeof url === 'string' && url.includes('base')
        ? new Promise(() => undefined)
        : Promise.resolve(Response.json({ items: [], data: [], result: { items: [] } }))
    const reading = fetchAllNfts(OWNER, 'key', before.items, onlyBaseIsSilent)
    await vi.advanceTimersByTimeAsync(8_000)
    expect(await reading).toMatchObject({ items: [{ name: '#1' }], unread: ['Base'] })
  })
})
