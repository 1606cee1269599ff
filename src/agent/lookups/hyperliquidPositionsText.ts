import { dollars, figure } from '#agent/prompt/figures.ts'
import { sanitizeUntrusted } from '#agent/prompt/framing.ts'
import { formatUsdPrice } from '#lib/format/usd.ts'
import { fetchAccount } from '#trading/hyperliquid/client/reads.ts'
import type { HlPosition } from '#trading/hyperliquid/core/account.ts'

export async function hyperliquidPositionsText(address: string): Promise<string> {
  const { equity, free, positions } = await fetchAccount(address)
  if (positions.length > 0) {
    const head = `Hyperliquid perps: account worth ${known(equity)}, ${known(free)} free.`
    return [head, ...positions.map(lineOf)].join('\n')
  }
  return equity
    ? `Hyperliquid perps: no open position; ${dollars(equity)} in the account, ${known(free)} free.`
    : 'Hyperliquid perps: no account balance and no open position.'
}

const known = (usd: number | undefined) => (usd === undefined ? 'an unknown sum' : dollars(usd))
const price = (usd: number) => formatUsdPrice(usd, { plain: true })

function lineOf({ isLong, symbol, leverage, notional, entry, pnl, margin, liquidation }: HlPosition): string {
  const facts = [
    `size ${dollars(notional)}`,
    `entry ${price(entry)}`,
    `open profit ${pnl < 0 ? '-' : '+'}${dollars(Math.abs(pnl))}`,
    `margin ${dollars(margin)}`,
    `liquidation ${liquidation === null ? 'not reported' : price(liquidation)}`,
  ]
  return `- ${isLong ? 'LONG' : 'SHORT'} ${sanitizeUntrusted(symbol, 24)} ${figure(leverage, 1)}x: ${facts.join(', ')}`
}
