interface Pair {
  baseToken: { symbol: string }
  quoteToken: { symbol: string }
  priceUsd: string
}

/** DexScreener's pairs as they would be if it had another idea of what a coin is worth. */
export const pricedAt = <One extends Pair>(pairs: readonly One[], symbol: string, usd: number): One[] =>
  pairs.map((pair) => {
    if (pair.baseToken.symbol === symbol) return { ...pair, priceUsd: String(usd), priceNative: String(usd) }
    return pair.quoteToken.symbol === symbol
      ? { ...pair, priceNative: String(Number(pair.priceUsd) / usd) }
      : pair
  })
