import type { Address } from 'viem'

import { contract } from '#world/contracts/compile.ts'
import { place } from '#world/evm/place.ts'
import type { Ground } from '#world/ground.ts'

export const INSCRIPTIONS: Address = '0x7a656c7661722d736f6369616c00000000000001'

/** The contract that keeps posts, the operator's two lists, which a test may change, and no posts of Lens. */
export function setUp({ onEvm, backend, evm, clock }: Ground) {
  onEvm('monad', (engine) => place(engine, INSCRIPTIONS, contract('social/Inscriptions')))

  const hidden = { authors: [] as string[], ids: [] as string[], roots: [] as string[] }
  /** The moderators look at each block at once, unless a test sets how far they have come. */
  const moderation: { screenedBlock?: number } = {}
  const newestBlock = async () => Number(await (await evm('monad').engine()).ask('eth_blockNumber'))

  backend('social-blocklist.json', () => Response.json(hidden))
  backend('social-moderation.json', async () =>
    Response.json({
      v: 1,
      updatedAt: Math.floor(clock.now() / 1000),
      screenedBlock: moderation.screenedBlock ?? (await newestBlock()),
      authors: [],
      ids: [],
      roots: [],
    }),
  )
  backend('social-lens.json', () =>
    Response.json({ v: 1, updatedAt: Math.floor(clock.now() / 1000), items: [] }),
  )
  return { hidden, moderation }
}
