import { chainById } from '#core/chains/chains.ts'
import { nativeFeeCeiling } from '#core/chains/nativeFeeCeiling.ts'
import { nativeDecimals } from '#core/chains/providerChains.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { bpsOf } from '#lib/amounts/bps.ts'

import { routeRefusal } from './refusals.ts'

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
  const share = nativeInput ? bpsOf(amountRaw, NATIVE_FEE_MAX_BPS) : 0n
  return share > ceiling ? share : ceiling
}
