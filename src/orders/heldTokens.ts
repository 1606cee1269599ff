import { formatAmount } from '#lib/format/amount.ts'
import type { PortfolioRow } from '#portfolio/core/portfolio.ts'
import type { TokenOption } from '#portfolio/picker/tokenOption.ts'

import { priceKey } from './rules/core/orderRule.ts'

export interface HeldOption extends TokenOption {
  readonly row: PortfolioRow
}

/** Each under its price key. */
export function heldOptions(rows: readonly PortfolioRow[] = []): HeldOption[] {
  return rows
    .filter(({ ui }) => ui > 0)
    .map((row) => {
      const { chainId, chainName, token, ui } = row
      const key = priceKey({ chainId, token: token.address })
      return {
        key,
        row,
        chainId,
        chainName,
        symbol: token.symbol,
        address: token.address,
        sub: formatAmount(ui),
      }
    })
}

export const symbolChoices = (symbols: readonly string[]): { id: string; text: string }[] =>
  [...new Set(symbols)].map((id) => ({ id, text: id }))
