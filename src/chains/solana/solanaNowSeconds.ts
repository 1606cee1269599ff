import type { ChainDescriptor } from '#core/chains/chains.ts'

import { readSolanaClock } from './solanaClock.ts'
import { solanaRpc } from './solanaRpc.ts'

/** By the chain's clock where that is ahead: a device that lags must not sign a deadline that has passed. */
export async function solanaNowSeconds({ rpcs }: ChainDescriptor): Promise<number> {
  const device = Math.floor(Date.now() / 1000)
  const read = readSolanaClock((method, params) => solanaRpc(rpcs, method, params))
  return Math.max(device, await read.catch(() => 0))
}
