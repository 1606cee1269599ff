import { uiToBaseUnits } from '#lib/amounts/displayNumber.ts'

import { chainById } from './chains.ts'

/** The most that a route may declare as a bridge fee, in whole coins by gas token. Any other gas token allows none. */
const NATIVE_FEE_CEILING: Readonly<Record<string, number>> = {
  ETH: 0.005,
  BNB: 0.03,
  POL: 50,
  AVAX: 0.8,
  MON: 300,
  BERA: 8,
  S: 40,
  HYPE: 0.5,
  MNT: 15,
  xDAI: 15,
  CELO: 40,
  SEI: 60,
  CRO: 120,
  PLUME: 150,
  HBAR: 80,
  USDT0: 15,
  USDC: 15,
  DOGE: 80,
}

export function nativeFeeCeiling(chainId: string): bigint {
  const coin = chainById(chainId)?.gasToken
  return coin ? uiToBaseUnits(NATIVE_FEE_CEILING[coin.symbol] ?? 0, coin.decimals) : 0n
}
