// The order of keys is part of the format: it fixes the MessagePack bytes, and with them the hash that is signed.

import { HL } from '#config/deployment/perps.ts'

import { HL_BUILDER, HL_BUILDER_FEE_TENTHS_BP, HL_BUILDER_MAX_FEE_RATE } from './constants.ts'

export interface HlOrderRequest {
  readonly asset: number
  readonly isBuy: boolean
  /** Already rounded, by `fmtPx` and `fmtSz`. */
  readonly px: string
  readonly sz: string
  readonly reduceOnly?: boolean
  /**
   * Either a time in force or a trigger; `orderAction` tells them apart by whether `tif` is there.
   */
  readonly kind: { readonly tif: 'Gtc' | 'Ioc' } | { readonly triggerPx: string; readonly tpsl: 'tp' | 'sl' }
}

/** "normalTpsl" is an entry followed by its take-profit and stop-loss. */
export type HlGrouping = 'na' | 'normalTpsl'

/**
 * Keeps the orders in the sequence given, which 'normalTpsl' depends on. Triggers are sent as
 * market orders. Without `withBuilder` the `builder` key is absent rather than undefined, so it
 * adds nothing to the signed bytes.
 */
export function orderAction(
  orders: readonly HlOrderRequest[],
  grouping: HlGrouping = 'na',
  withBuilder = false,
) {
  if (orders.length === 0) throw new Error('Hyperliquid: no orders')
  return {
    type: 'order',
    orders: orders.map(({ asset, isBuy, px, sz, reduceOnly = false, kind }) => ({
      a: asset,
      b: isBuy,
      p: px,
      s: sz,
      r: reduceOnly,
      t:
        'tif' in kind
          ? { limit: { tif: kind.tif } }
          : { trigger: { isMarket: true, triggerPx: kind.triggerPx, tpsl: kind.tpsl } },
    })),
    grouping,
    ...(withBuilder && { builder: { b: HL_BUILDER, f: HL_BUILDER_FEE_TENTHS_BP } }),
  }
}

export const cancelAction = (asset: number, oid: number) => ({
  type: 'cancel',
  cancels: [{ a: asset, o: oid }],
})

export function updateLeverageAction(asset: number, isCross: boolean, leverage: number) {
  // 0, 2.5 and NaN throw here. The market's own `maxLeverage` isn't known at this point and is the
  // caller's to respect.
  if (!Number.isInteger(leverage) || leverage < 1)
    throw new Error('Hyperliquid: leverage must be a whole number')
  return { type: 'updateLeverage', asset, isCross, leverage }
}

const { hyperliquidChain, signatureChainId } = HL

/**
 * The rate is a percentage in words, unlike the tenths of a basis point in an order: a fee of 5
 * basis points is '0.05%' here and 50 there.
 */
export const approveBuilderFeeAction = (
  nonce: number,
  maxFeeRate = HL_BUILDER_MAX_FEE_RATE,
  builder = HL_BUILDER,
) => ({
  type: 'approveBuilderFee',
  hyperliquidChain,
  signatureChainId,
  maxFeeRate,
  builder: builder.toLowerCase(),
  nonce,
})

export const setAbstractionAction = (user: string, abstraction: string, nonce: number) => ({
  type: 'userSetAbstraction',
  hyperliquidChain,
  signatureChainId,
  user: user.toLowerCase(),
  abstraction,
  nonce,
})

/**
 * `mainnet` changes only the chain's name, so a caller on the test network passes a fitting
 * `chainId` as well. `time` stands where the two actions above have `nonce`.
 */
export const withdrawAction = (
  destination: string,
  amount: string,
  time: number,
  mainnet = true,
  chainId: `0x${string}` = signatureChainId,
) => ({
  type: 'withdraw3',
  hyperliquidChain: mainnet ? hyperliquidChain : 'Testnet',
  signatureChainId: chainId,
  destination: destination.toLowerCase(),
  amount,
  time,
})
