import { networkNow } from '#chains/networkNow.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'

import { readSolanaClock } from './solanaClock.ts'
import { solanaRpc } from './solanaRpc.ts'

export const solanaNowSeconds = ({ rpcs }: ChainDescriptor): Promise<number> =>
  networkNow(readSolanaClock((method, params) => solanaRpc(rpcs, method, params)))
