import { networks } from '#config/deployment/networks.ts'
import { uiToBaseUnits } from '#lib/amounts/displayNumber.ts'

import { chainById } from './chains.ts'

/** The most that a route may declare as a bridge fee, in whole coins by gas token. Any other gas token allows none. */
const NATIVE_FEE_CEILING: Readonly<Record<string, number>> = Object.fromEntries(
  Object.values(networks).map(({ coin }) => [coin.symbol, coin.mostBridgeFee]),
)

export function nativeFeeCeiling(chainId: string): bigint {
  const coin = chainById(chainId)?.gasToken
  return coin ? uiToBaseUnits(NATIVE_FEE_CEILING[coin.symbol] ?? 0, coin.decimals) : 0n
}
