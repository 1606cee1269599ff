import { uiToBaseUnits } from '#lib/amounts/displayNumber.ts'
import type { PortfolioRow } from '#portfolio/core/portfolio.ts'

/** A holding of Monad's own coin, under any symbol. */
export function heldRow(symbol: string, ui: number, usd: number | null): PortfolioRow {
  const token = { chainId: 'monad', address: 'native', symbol, decimals: 18 }
  const history = { change24h: null, change7d: null, change30d: null, spark: null }
  return {
    chainId: 'monad',
    chainName: 'Monad',
    token,
    raw: uiToBaseUnits(ui, 18),
    ui,
    usd,
    acquired: false,
    ...history,
  }
}
