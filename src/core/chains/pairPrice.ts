import { displayNumber } from '#lib/amounts/displayNumber.ts'

export interface PairReserves {
  readonly reserve0: bigint
  readonly reserve1: bigint
  readonly token0: string
  readonly quote: string
  readonly quoteDecimals: number
  readonly tokenDecimals: number
  /** In whole quote tokens. The price of a pool with less is easily moved. */
  readonly minQuoteReserve: number
}

/** What a pool makes of one whole token, and what it could pay at most; both in whole quote tokens. */
export interface PairPrice {
  readonly price: number
  readonly reserve: number
}

/** Null where a pool of two tokens says nothing. */
export function pairPrice(pair: PairReserves): PairPrice | null {
  const { reserve0, reserve1, token0, quote } = pair
  const quoteFirst = token0.toLowerCase() === quote.toLowerCase()
  const [quoteRaw, tokenRaw] = quoteFirst ? [reserve0, reserve1] : [reserve1, reserve0]
  const quoteAmount = displayNumber(quoteRaw, pair.quoteDecimals)
  const tokenHeld = displayNumber(tokenRaw, pair.tokenDecimals)
  if (quoteRaw === 0n || tokenRaw === 0n || quoteAmount < pair.minQuoteReserve || tokenHeld <= 0) return null
  const price = quoteAmount / tokenHeld
  return Number.isFinite(price) && price > 0 ? { price, reserve: quoteAmount } : null
}
