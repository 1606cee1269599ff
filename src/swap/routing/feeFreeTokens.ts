// Trades of tokenised stocks carry no service fee.

import { loadAllStockTokens } from '#portfolio/stocks/loadAllStockTokens.ts'
import type { RouteRequest } from '#swap/core/route.ts'

let feeFree: ReadonlySet<string> = new Set()
let loading: Promise<void> | undefined

/** Loads the set once. Never fails: after a failed load the caller goes on without it, and the next call tries again. */
export function ensureFeeFreeTokens(load = loadAllStockTokens): Promise<void> {
  return (loading ??= load().then(setFeeFreeTokens, () => (loading = undefined)))
}

/** Replaces the whole set. An EVM address counts on every EVM chain. */
export function setFeeFreeTokens(
  tokens: readonly { readonly chainId: string; readonly address: string }[],
): void {
  feeFree = new Set(tokens.map(({ chainId, address }) => keyOf(chainId, address)))
}

export function isFeeFreeTrade(
  trade: Pick<RouteRequest, 'fromChainId' | 'fromToken' | 'toChainId' | 'toToken'>,
): boolean {
  const isFree = (chainId: string, token: string) => token !== 'native' && feeFree.has(keyOf(chainId, token))
  return isFree(trade.fromChainId, trade.fromToken) || isFree(trade.toChainId, trade.toToken)
}

function keyOf(chainId: string, token: string): string {
  return chainId === 'solana' ? `solana:${token}` : token.toLowerCase()
}
