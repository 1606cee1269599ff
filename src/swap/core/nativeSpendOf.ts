import { chainById } from '#core/chains/chains.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'

import type { RouteQuote, RouteRequest } from './route.ts'

/** The network's coin that an EVM route's transaction carries, and the bridge fee within it, as decimal texts. */
export function nativeSpendOf(
  { execution }: Pick<RouteQuote, 'execution'>,
  chainId: string,
): { amount: string; bridgeFee: string | null; symbol: string } | null {
  if (execution.kind !== 'evm' || execution.tx.value <= 0n) return null
  const { symbol = '', decimals = 18 } = chainById(chainId)?.gasToken ?? {}
  const { tx, nativeFeeRaw = 0n } = execution
  const bridgeFee = nativeFeeRaw > 0n ? amountText(nativeFeeRaw, decimals) : null
  return { amount: amountText(tx.value, decimals), bridgeFee, symbol }
}

export function coinsOnTop(
  { execution }: Pick<RouteQuote, 'execution'>,
  { fromToken, amountRaw }: Pick<RouteRequest, 'fromToken' | 'amountRaw'>,
): bigint {
  if (execution.kind === 'solana') return execution.nativeFeeRaw ?? 0n
  if (execution.kind !== 'evm') return 0n
  const onTop = execution.tx.value - (fromToken === 'native' ? amountRaw : 0n)
  return onTop > 0n ? onTop : 0n
}
