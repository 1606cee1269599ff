import { canSwapWithin } from '#config/deployment/canSwapWithin.ts'
import type { NativeChain } from '#otherchains/nativeSwap/core/nativePairs.ts'
import type { ExternalHolding } from '#portfolio/core/externalHolding.ts'
import { isNativeCoin } from '#portfolio/core/holdingKey.ts'

const NATIVE_SWAP_CHAIN_BY_SYMBOL = new Map<string, NativeChain>([
  ['SUI', 'sui'],
  ['TRX', 'tron'],
  ['APT', 'aptos'],
  ['TON', 'ton'],
])

/** A token that borrows a coin's symbol gets none of the coin's offers. */
export function holdingOffers(row: ExternalHolding) {
  const { symbol, nearToken } = row
  const usable = row.stale ? 0 : (row.amount ?? 0)
  const isNear = isNativeCoin(row, 'NEAR')
  const nativeChain = isNativeCoin(row, symbol) ? NATIVE_SWAP_CHAIN_BY_SYMBOL.get(symbol) : undefined
  const swapChain = nearToken || isNear ? 'near' : row.cosmosChainId === 'osmosis' ? 'osmosis' : nativeChain
  return {
    isNear,
    swapChain,
    canSwap:
      swapChain !== undefined &&
      usable > 0 &&
      !row.nearUnverified &&
      (swapChain === 'near' || canSwapWithin(swapChain)),
    canBuy: nearToken !== undefined && !row.stale && !row.nearUnverified,
    canStake: isNear && usable > 0.1,
    pinKey: (row.src === 'near-extra' && nearToken
      ? `${symbol}·${nearToken.contractId}`
      : symbol
    ).toUpperCase(),
  } as const
}
