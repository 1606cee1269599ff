import type { CSSProperties } from 'react'

import { sizeStyle } from './CoinDisc.tsx'

/** The mark of a stock: up to six letters on a tinted tile. Its name stands beside it. */
export function TickerMark({
  ticker,
  tint,
  size,
}: {
  ticker: string
  tint: string | undefined
  size?: number | undefined
}) {
  const style = { ...sizeStyle(size), '--tint': tint, '--letters': ticker.length } as CSSProperties
  return <span className="z-mark z-ticker" style={style} data-letters={ticker} aria-hidden="true" />
}
