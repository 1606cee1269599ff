import { readEvmDecimals } from '#chains/evm/tokenReads.ts'
import type { DizedoruNetwork } from '#config/deployment/dizedoru.ts'
import { UserError } from '#lib/UserError.ts'
import { nativeChain } from '#privacy/pool/nativeChain.ts'
import { poolT as t } from '#privacy/pool/texts.ts'

import type { DizedoruToken } from './poolReads.ts'

/** Throws when the token's own contract has other decimals than the service said: a typed amount would be another one. */
export async function assertUnits(
  network: DizedoruNetwork,
  { isNative, address, decimals, symbol }: DizedoruToken,
): Promise<void> {
  const chain = nativeChain(network)
  const own = isNative ? chain.gasToken.decimals : await readEvmDecimals(chain, address)
  if (own !== undefined && own !== decimals)
    throw new UserError(t('otherUnits', { symbol, network: network.label }))
}
