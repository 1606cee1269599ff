import type { ChainDescriptor } from '#core/chains/chains.ts'
import { verifyRpc } from '#chains/rpcCheck.ts'

/**
 * Asks the nodes of an announced network which chain id it really has, one after another. What the first one that
 * answers says is settled, also when something else was announced.
 */
export async function confirmNetwork(
  { rpcs, chainId = 0 }: Pick<ChainDescriptor, 'rpcs' | 'chainId'>,
  ownNode = '',
  verify: typeof verifyRpc = verifyRpc,
): Promise<{ url: string; id: number } | undefined> {
  for (const url of [ownNode, ...rpcs]) {
    if (url === '') continue
    const { reportedChainId: id } = await verify(url, chainId)
    if (id !== undefined) return { url, id }
  }
  return undefined
}
