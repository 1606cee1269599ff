import { RangeBar } from '#app/ui/trade/RangeBar.tsx'

import { priceText } from './core/figures.ts'
import { priceAtTick, rangeStatus, type TickRange } from './core/tickMath.ts'
import type { V4Pool } from './v4Reads.ts'

export function PriceRange({ pool, range }: { pool: V4Pool; range: TickRange }) {
  const [base, quote] = pool.tokens
  const point = (at: number) => ({ at, text: priceText(priceAtTick(at, base.decimals, quote.decimals)) })
  return (
    <RangeBar
      lower={point(range.tickLower)}
      upper={point(range.tickUpper)}
      now={{ at: pool.tick, text: priceText(pool.price) }}
      inRange={rangeStatus(pool.tick, range) === 'in-range'}
    />
  )
}
