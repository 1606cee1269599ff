import type { Pool } from '#world/chain.ts'
import type { Ground } from '#world/ground.ts'

export const POOL_FEE = 0.003

/** Places a pool that buys the chain's coin for a dollar coin of six decimals. */
export function openPool(
  { chain, market }: Ground,
  network: string,
  { decimals, ...place }: Omit<Pool, 'pays'> & { decimals: number },
): Pool {
  const ledger = chain(network)
  const pays = (amountIn: bigint) =>
    BigInt(
      Math.floor(Number(amountIn) * 10 ** (6 - decimals) * (market.usd(ledger.symbol) ?? 0) * (1 - POOL_FEE)),
    )
  ledger.openPool?.({ ...place, pays })
  return { ...place, pays }
}

/** `slippage` is a fraction. */
export const lessSlippage = (amount: bigint, slippage: number): bigint =>
  (amount * BigInt(Math.round((1 - slippage) * 1e6))) / 1_000_000n
