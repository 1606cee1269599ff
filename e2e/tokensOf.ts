import type { Hex } from 'viem'

import { tokenAddress } from '#world/evm/tokens.ts'
import type { World } from '#world/world.ts'

/** What an address has of a token, which its symbol or its contract names, in base units. */
export async function tokensOf(
  world: World,
  owner: string,
  token: string,
  network = 'monad',
): Promise<bigint> {
  const address = token.startsWith('0x') ? (token as Hex) : tokenAddress(network, token)
  return (await world.evm(network)).read<bigint>('Token', address, 'balanceOf', [owner])
}
