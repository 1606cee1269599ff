import type { RouteRequest } from './route.ts'

interface RouteEnd {
  readonly chainId: string
  /** "native" for the chain's own coin. */
  readonly address: string
  readonly decimals: number
  readonly symbol?: string
  /** Who pays, or gets, the token. */
  readonly owner: string
}

export const routeBetween = (from: RouteEnd, to: RouteEnd) =>
  ({
    fromChainId: from.chainId,
    fromToken: from.address,
    fromDecimals: from.decimals,
    fromSymbol: from.symbol,
    fromAddress: from.owner,
    toChainId: to.chainId,
    toToken: to.address,
    toDecimals: to.decimals,
    toAddress: to.owner,
  }) satisfies Partial<RouteRequest>
