/** Amounts are whole tokens. */
export interface CostTrade {
  /** Only the order counts. */
  ts: number
  inSymbol: string
  inAmount: number
  outSymbol: string
  outAmount: number
  usdValue: number
  failed: boolean
}

/** Everything in dollars but `qty`. */
export interface CostPosition {
  /** As the swaps write it: "usdc" and "USDC" are two positions. */
  symbol: string
  qty: number
  avgCost: number
  costBasis: number
  realizedPnl: number
}

export interface PositionPnl extends CostPosition {
  price: number | null
  marketValue: number | null
  unrealizedPnl: number | null
  /** A share: 0.1 is 10 %. */
  unrealizedPct: number | null
}

/** A quantity up to this is what rounding left over. */
const NOTHING = 1e-12

/** Running average cost over the swaps alone: what came in by transfer was never bought here. */
export function buildCostBasis(trades: readonly CostTrade[]): Map<string, CostPosition> {
  const positions = new Map<string, CostPosition>()
  const positionOf = (symbol: string) => {
    const known = positions.get(symbol)
    if (known) return known
    const fresh = { symbol, qty: 0, avgCost: 0, costBasis: 0, realizedPnl: 0 }
    positions.set(symbol, fresh)
    return fresh
  }
  const counted = trades.filter(({ failed, usdValue }) => !failed && usdValue > 0)
  for (const trade of counted.toSorted((one, other) => one.ts - other.ts)) {
    const { inSymbol, inAmount, outSymbol, outAmount, usdValue } = trade
    if (inSymbol && inAmount > 0) sell(positionOf(inSymbol), inAmount, usdValue)
    if (outSymbol && outAmount > 0) buy(positionOf(outSymbol), outAmount, usdValue)
  }
  return positions
}

function sell(position: CostPosition, amount: number, usd: number): void {
  const sold = Math.min(amount, position.qty)
  if (sold <= NOTHING) return
  position.realizedPnl += (usd / amount - position.avgCost) * sold
  position.qty -= sold
  if (position.qty <= NOTHING) position.qty = position.avgCost = 0
  position.costBasis = position.qty * position.avgCost
}

function buy(position: CostPosition, amount: number, usd: number): void {
  position.costBasis += usd
  position.qty += amount
  position.avgCost = position.qty > NOTHING ? position.costBasis / position.qty : 0
}

/** A position at today's price. What was sent away since counts no longer; a closed one still has what it brought. */
export function positionPnl(
  position: CostPosition | undefined,
  price: number | null,
  held: number,
): PositionPnl | null {
  if (!position) return null
  const unvalued = { marketValue: null, unrealizedPnl: null, unrealizedPct: null }
  if (position.qty <= NOTHING) return position.realizedPnl === 0 ? null : { ...position, ...unvalued, price }
  const qty = held > 0 ? Math.min(position.qty, held) : position.qty
  const costBasis = qty * position.avgCost
  const counted = { ...position, qty, costBasis, price }
  if (price === null || !(price > 0)) return { ...counted, ...unvalued }
  const marketValue = qty * price
  const unrealizedPnl = marketValue - costBasis
  return {
    ...counted,
    marketValue,
    unrealizedPnl,
    unrealizedPct: costBasis > NOTHING ? unrealizedPnl / costBasis : null,
  }
}
