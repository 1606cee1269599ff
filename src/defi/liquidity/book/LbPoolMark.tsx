import { PoolMark } from '#defi/liquidity/PoolMark.tsx'

import type { LbPool } from './lbReads.ts'

export function LbPoolMark({ pool }: { pool: LbPool }) {
  const x = { currency: pool.tokenX, symbol: pool.symbolX }
  const y = { currency: pool.tokenY, symbol: pool.symbolY }
  return <PoolMark tokens={[x, y]} />
}
