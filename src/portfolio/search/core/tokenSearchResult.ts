import { chainById } from '#core/chains/chains.ts'

export const MIN_QUERY_LENGTH = 2

/** A token that a lookup found. */
export interface TokenHit {
  /** A registry id, or "near". */
  chainId: string
  chainName: string
  /** As its source gives it; "native" for a network's coin. */
  address: string
  symbol: string
  name: string
  /** A placeholder unless `decimalsTrusted`: call `refreshTokenDecimals` before building an amount. */
  decimals: number
  decimalsTrusted?: boolean
  priceUsd: number | null
  /** What a market says of a token without a checked price. It is only shown, as unchecked. */
  uncheckedPrice?: number | null
  /** What lies in the deepest pool seen; 0 when unknown. */
  liquidityUsd: number
  pumpFun?: boolean
  nadFun?: boolean
}

export type SearchSource =
  | 'holdings'
  | 'bundled'
  | 'stocks'
  | 'dexscreener'
  | 'geckoterminal'
  | 'pumpfun'
  | 'nadfun'

/** What all sources together say of one token. */
export interface TokenSearchResult extends TokenHit {
  /** The source whose record won the merge. */
  source: SearchSource
  /** On a curated list, by its address. */
  trusted?: boolean
  logoUrl?: string
  balanceUi?: number
  balanceUsd?: number
  stock?: boolean
}

/** What the person holds, as the caller sees it. */
export interface SearchHolding {
  chainId: string
  address: string
  symbol: string
  name?: string
  decimals: number
  priceUsd?: number | null
  balanceUi: number
  balanceUsd?: number
}

export const searchChainName = (chainId: string): string =>
  chainById(chainId)?.name ?? (chainId === 'near' ? 'NEAR' : chainId)

export const placeholderDecimals = (chainId: string): number => (chainId === 'solana' ? 9 : 18)
