import { zelvarPaysOn } from '#chains/sponsor/gaslessStatus.ts'
import { feeCoinOf } from '#core/chains/feeCoinOf.ts'

import type { ExternalHolding } from './core/externalHolding.ts'
import { isNativeCoin } from './core/holdingKey.ts'
import type { Portfolio, PortfolioRow } from './core/portfolio.ts'

/** In base units. On Solana a swap, or a payment to somebody who never had the coin, first takes a place for it. */
const LEAST: Readonly<Record<string, bigint>> = { solana: 2_100_000n }

/** Of a row with a network's own coin. */
export const paysFees = ({ chainId, raw }: Pick<PortfolioRow, 'chainId' | 'raw'>): boolean =>
  raw >= (LEAST[chainId] ?? 1n)

/** As home has read them. */
export interface HomeCoins {
  readonly portfolio: Pick<Portfolio, 'rows'> | undefined
  /** Beyond the EVM networks and Solana. */
  readonly others?: readonly ExternalHolding[]
}

/** Whether coins couldn't leave a network: ZELVAR pays no fee there, and home knows that its own coin isn't there. */
export function lacksFeeCoin(
  { portfolio, others = [] }: HomeCoins,
  network: string,
  isPaid = zelvarPaysOn(network),
): boolean {
  if (isPaid) return false
  const { symbol } = feeCoinOf(network)
  return (
    others.some((one) => isNativeCoin(one, symbol) && one.amount === 0) ||
    (portfolio?.rows ?? []).some(
      (row) => row.chainId === network && row.token.address === 'native' && !paysFees(row),
    )
  )
}
