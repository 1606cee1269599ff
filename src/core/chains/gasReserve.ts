import { uiToBaseUnits } from '#lib/amounts/displayNumber.ts'

import { isChainNative } from './nativeToken.ts'

/** What "max" leaves of a network's own coin so that fees can still be paid, in whole coins. */
export const GAS_RESERVE: Readonly<Record<string, number>> = {
  solana: 0.005,
  ethereum: 0.003,
  // Enough to swap once more: Monad charges the whole gas limit.
  monad: 0.25,
  bnb: 0.002,
  polygon: 0.5,
  avalanche: 0.02,
  stable: 0.5,
  near: 0.05,
  quantus: 0.003,
  algorand: 0.102,
  starknet: 0.2,
  bitcoin: 0.0002,
  bitcoincash: 0.0002,
  litecoin: 0.001,
  dogecoin: 1,
  zcash: 0.001,
  monero: 0.001,
  sui: 0.02,
  aptos: 0.01,
  // With what has to stay in the account.
  xrp: 1.01,
  stellar: 1.01,
  tron: 1.2,
  ton: 0.06,
}
const OTHER_CHAINS = 0.0004

/** In whole tokens. Of a balance that doesn't exceed the reserve, half stays for the fee. */
export function spendableAfterReserve(chainId: string, token: string, balance: number): number {
  const reserve = reserveOf(chainId, token)
  return balance > reserve ? balance - reserve : balance / 2
}

/** The same in base units, exact: what "all" and "max" use. */
export function spendableRaw(chainId: string, token: string, raw: bigint, decimals: number): bigint {
  const reserve = uiToBaseUnits(reserveOf(chainId, token), decimals)
  return raw > reserve ? raw - reserve : raw / 2n
}

/** For a plain transfer, whose review takes the exact fee off a small balance. */
export function sendableRaw(chainId: string, token: string, raw: bigint, decimals: number): bigint {
  const reserve = uiToBaseUnits(reserveOf(chainId, token), decimals)
  return raw > reserve ? raw - reserve : raw
}

/** Whether an amount that is fixed before it is paid leaves nothing for the fee. */
export function leavesNoFee(
  chainId: string,
  token: string,
  amount: bigint,
  raw: bigint,
  decimals: number,
): boolean {
  return (
    isChainNative({ chainId, token }) &&
    (amount >= raw || amount > sendableRaw(chainId, token, raw, decimals))
  )
}

function reserveOf(chainId: string, token: string): number {
  if (!isChainNative({ chainId, token })) return 0
  return Object.hasOwn(GAS_RESERVE, chainId) ? (GAS_RESERVE[chainId] ?? OTHER_CHAINS) : OTHER_CHAINS
}
