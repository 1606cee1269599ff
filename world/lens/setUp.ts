import { getAddress, type Address } from 'viem'

import { contract } from '#world/contracts/compile.ts'
import { place } from '#world/evm/place.ts'
import { FAUCET } from '#world/evm/places.ts'
import type { Ground } from '#world/ground.ts'
import { setUp as social } from '#world/social/setUp.ts'

import { lensApi } from './api.ts'
import { createGrove } from './grove.ts'
import { ALICE, createNetwork, FEED, GRAPH } from './network.ts'

/** Lens with its chain, its storage and a few people, and the file in which the backend publishes their posts. */
export async function setUp(ground: Ground) {
  // Whose empty file of Lens posts this one replaces.
  await ground.use(social)
  const { clock, backend, service, onEvm, evm } = ground
  const engine = () => evm('lens').engine()
  const grove = createGrove()
  const network = createNetwork(clock, grove, evm('lens'))
  const managers = new Map<Address, { address: Address; canExecute: boolean }[]>([[ALICE.address, []]])
  const settings = { paysForAll: false }

  onEvm('lens', async (chain) => {
    await place(chain, FEED, contract('lens/LensFeed'))
    await place(chain, GRAPH, contract('lens/LensGraph'))
    await place(chain, ALICE.address, contract('lens/LensAccount'), [FAUCET])
  })
  const { service: api, sessions } = lensApi({
    clock,
    network,
    engine,
    managers,
    owner: FAUCET,
    paysForAll: () => settings.paysForAll,
  })
  backend('lens-api', api)
  backend('lens-grove', grove.store)
  backend('lens-rpc', evm('lens').answer)
  service('media', grove.media)
  backend('social-lens.json', async () => {
    const posts = (await network.all()).filter(({ commentOn }) => !commentOn)
    return Response.json({
      v: 1,
      updatedAt: Math.floor(clock.now() / 1_000),
      items: posts.map(({ id, at, by, text, images, video = false, likes }) => ({
        id,
        slug: id,
        at: Math.floor(at / 1_000),
        author: { ...by, picture: null },
        text,
        app: 'Orb',
        images: images.map((image) => image.replace('lens://', 'https://api.grove.storage/')),
        video,
        stats: { likes, comments: 1, reposts: 2 },
      })),
    })
  })

  /** What its owner does in a Lens app: from then on this address acts for the visitor's account. */
  const addManager = async (address: string, canExecute = true) => {
    const manager = getAddress(address)
    await (await engine()).write('lens/LensAccount', ALICE.address, 'addManager', [manager])
    managers.get(ALICE.address)?.push({ address: manager, canExecute })
  }
  ground.gift({
    form: /^0x[0-9a-f]{40}$/i,
    title: '1 GHO on Lens Chain, and the Lens account @alice to act for',
    give: async (address) => {
      await evm('lens').fund(address, '1')
      await addManager(address)
    },
  })
  return {
    alice: ALICE,
    addManager,
    say: network.say,
    posted: network.posted,
    sessions,
    /** Lens sends for its accounts, instead of handing them a transaction to sign. */
    payForAll: (on: boolean) => void (settings.paysForAll = on),
  }
}
