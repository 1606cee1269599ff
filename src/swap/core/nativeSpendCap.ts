import { chainById } from '#core/chains/chains.ts'
import { nativeDecimals } from '#core/chains/providerChains.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { uiToBaseUnits } from '#lib/amounts/displayNumber.ts'

import { routeRefusal } from './refusals.ts'

/** The most that a route may declare as a bridge fee, in whole coins by gas token. Any other gas token allows none. */
export const NATIVE_FEE_CEILING: Readonly<Record<string, number>> = {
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

/** A trade of the coin itself may pay this share of its input instead, where that is more. */
export const NATIVE_FEE_MAX_BPS = 100

export interface NativeSpend {
  readonly chainId: string
  readonly inputToken?: string | undefined
  readonly inputAmountRaw?: bigint | undefined
  readonly declaredFeeRaw?: bigint | undefined
}

export type NativeSpendCap =
  | { readonly ok: true; readonly maxValue: bigint; readonly feeRaw: bigint }
  | { readonly ok: false; readonly reason: string }

/** The largest value that a route's transaction may carry: the native input plus a declared fee within its cap. */
export function nativeSpendCap({
  chainId,
  inputToken,
  inputAmountRaw = 0n,
  declaredFeeRaw: feeRaw = 0n,
}: NativeSpend): NativeSpendCap {
  if (feeRaw < 0n) return { ok: false, reason: routeRefusal('negativeFee') }
  const nativeInput = inputToken === 'native'
  const input = nativeInput ? inputAmountRaw : 0n
  const cap = maxNativeFee(chainId, nativeInput, input)
  if (feeRaw <= cap) return { ok: true, maxValue: input + feeRaw, feeRaw }
  const coins = (raw: bigint) =>
    `${amountText(raw, nativeDecimals(chainId))} ${chainById(chainId)?.gasToken.symbol ?? ''}`
  return { ok: false, reason: routeRefusal('bridgeFee', { fee: coins(feeRaw), cap: coins(cap) }) }
}

export function maxNativeFee(chainId: string, nativeInput: boolean, amountRaw: bigint): bigint {
  const ceiling = nativeFeeCeiling(chainId)
  const share = nativeInput ? (amountRaw * BigInt(NATIVE_FEE_MAX_BPS)) / 10_000n : 0n
  return share > ceiling ? share : ceiling
}

export function nativeFeeCeiling(chainId: string): bigint {
  const coin = chainById(chainId)?.gasToken
  return coin ? uiToBaseUnits(NATIVE_FEE_CEILING[coin.symbol] ?? 0, coin.decimals) : 0n
}
