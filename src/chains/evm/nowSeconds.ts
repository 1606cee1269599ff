import { getBlock } from 'viem/actions'

import type { ChainDescriptor } from '#core/chains/chains.ts'

import { evmClient } from './evmClient.ts'

/** By the chain's clock where that is ahead: a device that lags must not sign a deadline that has passed. */
export async function nowSeconds(chain: ChainDescriptor): Promise<number> {
  const device = Math.floor(Date.now() / 1000)
  const block = await getBlock(evmClient(chain)).catch(() => undefined)
  return Math.max(device, Number(block?.timestamp ?? 0n))
}
