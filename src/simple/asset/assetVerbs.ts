import type { IconName } from '#app/ui/icons.ts'
import type { GroupedPortfolio, HoldingGroup } from '#portfolio/core/groupPortfolio.ts'

import type { PortfolioRow } from '#portfolio/core/portfolio.ts'
import type { Way } from '#simple/way.ts'

export interface AssetVerb {
  id:
    | 'stopEarning'
    | 'send'
    | 'trade'
    | 'sell'
    | 'buyMore'
    | 'safetyCheck'
    | 'protect'
    | 'earn'
    | 'withdraw'
    | 'earnRewards'
  icon: IconName
  way: Way
}

export function isMeme({ id }: HoldingGroup, { memes, crypto, earning }: GroupedPortfolio): boolean {
  const among = (groups: readonly HoldingGroup[]) => groups.some((group) => group.id === id)
  return among(memes) && !among(crypto) && !among(earning)
}

export const sendVerb = (row: PortfolioRow): AssetVerb => ({
  id: 'send',
  icon: 'send',
  way: { to: 'panel', view: 'send', row },
})

/** What can be done with a holding, the likeliest first. */
export function assetVerbs(line: HoldingGroup, groups: GroupedPortfolio): AssetVerb[] {
  const [row] = line.rows
  if (!row) return []
  const { symbol, earningOn } = line
  const send = sendVerb(row)
  const trade: AssetVerb = { id: 'trade', icon: 'trade', way: { to: 'panel', view: 'swap', row } }
  const sell: AssetVerb = { id: 'sell', icon: 'withdraw', way: { to: 'panel', view: 'sell', row } }

  if (earningOn) {
    // Of these the wallet itself gets the coin back; the others are simply swapped.
    const way = UNSTAKED_HERE.has(symbol) ? propose('unstake', { asset: symbol }) : trade.way
    return [{ id: 'stopEarning', icon: 'sprout', way }, send, trade]
  }
  if (isMeme(line, groups)) {
    const look = propose('buy_by_address', { token: row.token.address })
    return [
      sell,
      { id: 'buyMore', icon: 'plus', way: look },
      { id: 'safetyCheck', icon: 'search', way: look },
      { id: 'protect', icon: 'shield', way: propose('protect_position', { token: symbol }) },
    ]
  }
  if (groups.cash.some(({ id }) => id === line.id)) {
    return [
      trade,
      send,
      { id: 'earn', icon: 'sprout', way: { to: 'panel', view: 'earn' } },
      { id: 'withdraw', icon: 'withdraw', way: { to: 'panel', view: 'cashout' } },
    ]
  }
  const coin = symbol.toUpperCase()
  const last: AssetVerb = STAKEABLE.has(coin)
    ? { id: 'earnRewards', icon: 'sprout', way: propose('stake', { asset: coin }) }
    : sell
  return [trade, send, last]
}

const UNSTAKED_HERE: ReadonlySet<string> = new Set(['shMON', 'aprMON', 'gMON'])
const STAKEABLE: ReadonlySet<string> = new Set(['MON', 'SOL', 'ETH'])

const propose = (tool: string, values: Readonly<Record<string, string>>): Way => ({
  to: 'proposal',
  action: { tool, ...values },
})
