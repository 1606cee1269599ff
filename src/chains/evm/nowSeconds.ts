import { getBlock } from 'viem/actions'

import { networkNow } from '#chains/networkNow.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'

import { evmClient } from './evmClient.ts'

export const nowSeconds = (chain: ChainDescriptor): Promise<number> =>
  networkNow(getBlock(evmClient(chain)).then(({ timestamp }) => Number(timestamp)))
