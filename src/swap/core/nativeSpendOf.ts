import { chainById } from '#core/chains/chains.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'

import type { RouteQuote, RouteRequest } from './route.ts'

/** What an EVM route takes of the network's coin on top of what is paid, and the bridge fee within it, as decimal texts. */
export function nativeSpendOf(
  { execution }: Pick<RouteQuote, 'execution'>,
  request: Pick<RouteRequest, 'fromChainId' | 'fromToken' | 'amountRaw'>,
): { amount: string; bridgeFee: string | null; symbol: string } | null {
  const onTop = coinsOnTop({ execution }, request)
  if (execution.kind !== 'evm' || onTop === 0n) return null
  const { symbol = '', decimals = 18 } = chainById(request.fromChainId)?.gasToken ?? {}
  const { nativeFeeRaw = 0n } = execution
  const bridgeFee = nativeFeeRaw > 0n ? amountText(nativeFeeRaw, decimals) : null
  return { amount: amountText(onTop, decimals), bridgeFee, symbol }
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
