import { isAddress as isSolanaAddress } from '@solana/kit'
import { isAddress } from 'viem'

import type { World } from './world.ts'

type Gift = readonly [network: string, amount: string, token?: string]

/** What a new wallet gets: enough to try everything, on the networks that people try first. */
const GIFTS: readonly { for: (address: string) => boolean; gifts: readonly Gift[] }[] = [
  {
    for: (address) => isAddress(address, { strict: false }),
    gifts: [
      ['monad', '250'],
      ['monad', '500', 'USDC'],
      ['ethereum', '0.5'],
      ['ethereum', '250', 'USDC'],
      ['base', '0.25'],
      ['base', '100', 'USDC'],
    ],
  },
  {
    for: isSolanaAddress,
    gifts: [
      ['solana', '5'],
      ['solana', '200', 'USDC'],
    ],
  },
]

/** Sends the usual gifts to an address; answers with what it got, or with nothing for an address of no known kind. */
export async function gift(world: Pick<World, 'fund'>, address: string): Promise<readonly Gift[]> {
  const gifts = GIFTS.find((one) => one.for(address))?.gifts ?? []
  const networks = [...new Set(gifts.map(([network]) => network))]
  await Promise.all(
    networks.map(async (network) => {
      // One after the other, since all payments of a network come from one account.
      for (const [where, amount, token] of gifts)
        if (where === network) await world.fund(network, address, amount, token)
    }),
  )
  return gifts
}
