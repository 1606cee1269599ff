import { uiToBaseUnits } from '#lib/amounts/displayNumber.ts'

import { isChainNative } from './nativeToken.ts'

/** What "max" leaves of a network's own coin so that fees can still be paid, in whole coins. */
export const GAS_RESERVE: Readonly<Record<string, number>> = {
  solana: 0.005,
  ethereum: 0.003,
  monad: 0.05,
  bnb: 0.002,
  polygon: 0.5,
  avalanche: 0.02,
  stable: 0.5,
  near: 0.05,
  quantus: 0.003,
  algorand: 0.102,
  starknet: 0.2,
}
const OTHER_CHAINS = 0.0004

/** In whole tokens. A balance that doesn't exceed the reserve is not held back at all. */
export function spendableAfterReserve(chainId: string, token: string, balance: number): number {
  const reserve = reserveOf(chainId, token)
  return balance > reserve ? balance - reserve : balance
}

/** The same in base units, exact: what "all" and "max" use. */
export function spendableRaw(chainId: string, token: string, raw: bigint, decimals: number): bigint {
  const reserve = uiToBaseUnits(reserveOf(chainId, token), decimals)
  return raw > reserve ? raw - reserve : raw
}

function reserveOf(chainId: string, token: string): number {
  if (!isChainNative({ chainId, token })) return 0
  return Object.hasOwn(GAS_RESERVE, chainId) ? (GAS_RESERVE[chainId] ?? OTHER_CHAINS) : OTHER_CHAINS
}
