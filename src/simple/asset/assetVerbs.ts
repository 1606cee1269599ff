import type { IconName } from '#app/ui/icons.ts'
import { canSwapWithin } from '#config/deployment/canSwapWithin.ts'
import { isStrk } from '#core/chains/starknet/starknetTokens.ts'
import { canBringIn } from '#near/bridgeIn/core/bridgeSources.ts'
import type { ExternalHolding } from '#portfolio/core/externalHolding.ts'
import type { GroupedPortfolio, HoldingGroup } from '#portfolio/core/groupPortfolio.ts'
import { isNativeCoin } from '#portfolio/core/holdingKey.ts'
import { isVettedHolding } from '#portfolio/core/holdingPicture.ts'
import { canSendHolding } from '#portfolio/core/holdingSendTarget.ts'
import type { PortfolioRow } from '#portfolio/core/portfolio.ts'
import { type Way, buyWay } from '#simple/way.ts'

export interface AssetVerb {
  id:
    | 'stopEarning'
    | 'send'
    | 'detail'
    | 'trade'
    | 'moveToMonad'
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

export function assetVerbs(line: HoldingGroup, groups: GroupedPortfolio, homeChainId: string): AssetVerb[] {
  if (line.holding) return externalVerbs(line.holding, homeChainId)
  const [row] = line.rows
  if (!row) return []
  const { symbol, earningOn } = line
  const send = sendVerb(row)
  const trade: AssetVerb = { id: 'trade', icon: 'trade', way: { to: 'panel', view: 'swap', row } }
  const sell: AssetVerb = { id: 'sell', icon: 'withdraw', way: { to: 'panel', view: 'sell', row } }

  if (earningOn) return [{ id: 'stopEarning', icon: 'sprout', way: stopEarningWay(line) }, send, trade]
  if (isMeme(line, groups)) {
    const { chainId, address } = row.token
    const look = buyWay({ chainId, address })
    return [
      sell,
      { id: 'buyMore', icon: 'plus', way: look },
      { id: 'safetyCheck', icon: 'search', way: look },
      { id: 'protect', icon: 'shield', way: propose('protect_position', { token: address, chain: chainId }) },
    ]
  }
  if (groups.cash.some(({ id }) => id === line.id)) {
    return [
      trade,
      send,
      { id: 'earn', icon: 'sprout', way: { to: 'sheet', sheet: { k: 'earn' } } },
      { id: 'withdraw', icon: 'withdraw', way: { to: 'panel', view: 'cashout' } },
    ]
  }
  const coin = symbol.toUpperCase()
  const last: AssetVerb = STAKEABLE.has(coin)
    ? { id: 'earnRewards', icon: 'sprout', way: propose('stake', { asset: coin }) }
    : sell
  return [trade, send, last]
}

/** For Monad's staked coins the wallet itself gets the MON back; the others are simply swapped. */
export function stopEarningWay({ symbol, rows: [row] }: HoldingGroup): Way {
  if (UNSTAKED_HERE.has(symbol)) return propose('unstake', { asset: symbol })
  return row ? { to: 'panel', view: 'swap', row } : { to: 'panel', view: 'swap' }
}

/** Such as USDT on TON: it is shown, and nothing here can move it. */
export const isStuck = (holding: ExternalHolding): boolean =>
  !holding.stale && !canSendHolding({ ...holding, amount: 1 })

function externalVerbs(holding: ExternalHolding, homeChainId: string): AssetVerb[] {
  const send: AssetVerb[] = canSendHolding(holding)
    ? [{ id: 'send', icon: 'send', way: { to: 'holdingSend', holding } }]
    : []
  const trade = (way: Way): AssetVerb => ({ id: 'trade', icon: 'trade', way })
  if (holding.nearToken) return [...send, trade({ to: 'nearswap', tokenId: holding.nearToken.contractId })]
  if (holding.algorandAsset || isNativeCoin(holding, 'ALGO')) {
    const { assetId = '0', accountType = 'pera' } = holding.algorandAsset ?? {}
    const page = { view: 'token', assetId, accountType } as const
    const detail: AssetVerb = { id: 'detail', icon: 'info', way: { to: 'algorand', request: page } }
    // Its page says why nothing can leave.
    if (holding.rekeyed) return [detail]
    if (!canSwapWithin('algorand')) return [...send, detail]
    const view =
      assetId === '0' ? ({ view: 'swap', fromId: '0' } as const) : ({ view: 'token', assetId } as const)
    return [...send, trade({ to: 'algorand', request: { ...view, accountType } })]
  }
  // A proposal names its coin by symbol, which an unvetted token may have borrowed.
  if (!isVettedHolding(holding) || isStuck(holding)) return send
  const { tronToken, swapToken, starknetToken } = holding
  // NEAR Intents takes no Cosmos coin, and its form would begin with another one.
  if (holding.cosmosChainId) return send
  // From Starknet it takes only STRK.
  if (starknetToken && !isStrk(starknetToken.address))
    return [...send, trade({ to: 'panel', view: 'starknet' })]
  const from = holding.symbol.toUpperCase()
  // The same dollar coin may be held on several networks.
  const from_chain = tronToken ? 'tron' : (swapToken?.chain ?? '')
  const to_chain = INTENTS_HOMES.has(homeChainId) ? homeChainId : 'monad'
  const move: AssetVerb = { id: 'moveToMonad', icon: 'link', way: propose('bridge_in', { from }) }
  const stake: AssetVerb = { id: 'earnRewards', icon: 'sprout', way: { to: 'panel', view: 'nearstake' } }
  return [
    ...send,
    ...(canBringIn(from) ? [move] : []),
    trade(propose('intents_swap', { from, ...(from_chain && { from_chain }), to: 'USDC', to_chain })),
    ...(from === 'NEAR' ? [stake] : []),
  ]
}

const INTENTS_HOMES: ReadonlySet<string> = new Set(['monad', 'solana', 'base', 'bnb'])
const UNSTAKED_HERE: ReadonlySet<string> = new Set(['shMON', 'aprMON', 'gMON'])
export const STAKEABLE: ReadonlySet<string> = new Set(['MON', 'SOL', 'ETH'])

const propose = (tool: string, values: Readonly<Record<string, string>>): Way => ({
  to: 'proposal',
  action: { tool, ...values },
})
