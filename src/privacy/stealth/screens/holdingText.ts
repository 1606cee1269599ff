import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { formatAmount } from '#lib/format/amount.ts'
import type { StealthBalance } from '#privacy/stealth/stealthBalances.ts'

type Held = Pick<StealthBalance, 'native' | 'tokens'>

/** The coins first, then the MON that pays for moving them. */
export function partsOf({ native, tokens }: Held) {
  const mon = { address: 'native', symbol: 'MON', decimals: 18, balance: native }
  return [...tokens, ...(native > 0n ? [mon] : [])].map(({ address, symbol, decimals, balance }) => ({
    address,
    symbol,
    amount: formatAmount(displayNumber(balance, decimals), 6),
  }))
}

/** "5 USDC + 0.02 MON"; empty when there is nothing. */
export const holdingText = (held: Held): string =>
  partsOf(held)
    .map(({ amount, symbol }) => `${amount} ${symbol}`)
    .join(' + ')
