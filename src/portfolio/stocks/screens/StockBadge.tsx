import { TickerMark } from '#app/ui/TickerMark.tsx'
import { stockTint } from '#portfolio/stocks/core/stockCatalogue.ts'
import type { StockToken } from '#portfolio/stocks/core/stockTokens.ts'

/** A stock's ticker, in its issuer's colour. */
export function StockBadge({
  stock,
  letters = 6,
  size,
}: {
  stock: StockToken
  letters?: number
  size?: number
}) {
  return <TickerMark ticker={stock.underlying.slice(0, letters)} tint={stockTint(stock)} size={size} />
}
