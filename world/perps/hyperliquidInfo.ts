import type { Market } from '#world/market/table.ts'

import type { Account, Listed } from './Account.ts'
import { listed, usdText } from './listed.ts'

export interface HlListed extends Listed {
  coin: string
  dex: string
  asset: number
  category: string
  onlyIsolated: boolean
  isDelisted: boolean
}

/** "xyz" isn't the first after the main one, so a client that assumes its index trades the wrong market. */
const DEXES = ['', 'abc', 'xyz']

export function hyperliquidMarkets(table: Market): HlListed[] {
  type Row = [category: string, symbol: string, maxLeverage: number, sizeDecimals: number, usd?: number]
  const on = (dex: string, rows: Row[]) =>
    rows.map(([category, ...row], index) => ({
      ...listed(table, ...row),
      coin: dex ? `${dex}:${row[0]}` : row[0],
      dex,
      asset: dex ? 100_000 + DEXES.indexOf(dex) * 10_000 + index : index,
      category,
      onlyIsolated: dex !== '',
      isDelisted: category === '',
    }))
  return [
    ...on('', [
      ['crypto', 'BTC', 40, 5],
      ['', 'MATIC', 20, 1],
      ['crypto', 'ETH', 25, 4],
      ['crypto', 'SOL', 20, 2],
      ['crypto', 'HYPE', 10, 2],
      ['crypto', 'MON', 5, 0],
    ]),
    ...on('xyz', [
      ['stocks', 'NVDA', 20, 3],
      ['stocks', 'TSLA', 10, 3],
      ['stocks', 'AAPL', 20, 3],
      ['stocks', 'NFLX', 10, 3],
      ['indices', 'SP500', 50, 3, 6841],
      ['commodities', 'GOLD', 25, 4, 4188.5],
      ['fx', 'EUR', 50, 1, 1.1642],
    ]),
  ]
}

export interface InfoRequest {
  type: string
  user?: string
  dex?: string
  coin?: string
  req?: { coin: string; startTime: number; endTime: number }
}

export function hyperliquidInfo(
  all: readonly HlListed[],
  account: Account,
  isUnified: boolean,
  { type, dex = '', coin, req }: InfoRequest,
): unknown {
  const here = all.filter((market) => market.dex === dex)
  const coinOf = (market: Listed) => here.find((one) => one === market)?.coin
  // Without one balance for all, deposits stand on the main exchange.
  const ownsCash = !isUnified && dex === ''
  const answers: Record<string, () => unknown> = {
    perpDexs: () => DEXES.map((name) => (name ? { name } : null)),
    perpCategories: () => all.filter((one) => one.dex).map((one) => [one.coin, one.category]),
    metaAndAssetCtxs: () => [{ universe: here.map(metaOf) }, here.map(contextOf)],
    allMids: () => Object.fromEntries(here.map((one) => [one.coin, String(one.price())])),
    userAbstraction: () => (isUnified ? 'unifiedAccount' : 'default'),
    spotClearinghouseState: () => {
      const total = account.positions.reduce((sum, one) => sum + (one.isolated ? one.pnl : 0), account.cash)
      const usdc = { coin: 'USDC', token: 0, total: usdText(total), hold: usdText(total - account.free) }
      return { balances: isUnified ? [usdc] : [] }
    },
    clearinghouseState: () => ({
      marginSummary: { accountValue: usdText(ownsCash ? account.equity : 0) },
      withdrawable: usdText(ownsCash ? account.free : 0),
      assetPositions: account.positions
        .filter(({ market }) => coinOf(market))
        .map((one) => ({ type: 'oneWay', position: { coin: coinOf(one.market), ...positionOf(one) } })),
    }),
    frontendOpenOrders: () =>
      account.orders
        .filter(({ market }) => coinOf(market))
        .map((one) => ({ coin: coinOf(one.market), ...orderOf(one) })),
    activeAssetData: () => {
      const market = all.find((one) => one.coin === coin)
      const leverage = market && account.leverageOn(market)
      const available = usdText(account.free)
      return leverage ? { leverage: leverageOf(leverage), availableToTrade: [available, available] } : null
    },
    candleSnapshot: () => {
      const market = all.find((one) => one.coin === req?.coin)
      if (!market || !req) return []
      const [o, c] = [market.dayAgo(), market.price()]
      return [
        {
          t: req.startTime,
          o: `${o}`,
          h: `${Math.max(o, c)}`,
          l: `${Math.min(o, c)}`,
          c: `${c}`,
          v: '1250.5',
        },
      ]
    },
  }
  return answers[type]?.()
}

const metaOf = ({ coin, sizeDecimals, maxLeverage, onlyIsolated, isDelisted }: HlListed) => ({
  name: coin,
  szDecimals: sizeDecimals,
  maxLeverage,
  ...(onlyIsolated && { onlyIsolated, marginMode: 'noCross' }),
  ...(isDelisted && { isDelisted }),
})

const contextOf = (market: HlListed, index: number) => ({
  markPx: String(market.price()),
  midPx: String(market.price()),
  prevDayPx: String(market.dayAgo()),
  funding: '0.0000125',
  dayNtlVlm: String(48_200_000 / (index + 1)),
})

const leverageOf = ({ value, isolated }: { value: number; isolated: boolean }) => ({
  type: isolated ? 'isolated' : 'cross',
  value,
})

const positionOf = (one: Account['positions'][number]) => ({
  szi: String(one.size),
  entryPx: String(one.entry),
  positionValue: usdText(one.notional),
  unrealizedPnl: usdText(one.pnl),
  returnOnEquity: usdText(one.pnl / one.margin),
  liquidationPx: one.liquidation > 0 ? usdText(one.liquidation) : null,
  marginUsed: usdText(one.margin),
  leverage: leverageOf({ value: one.leverage, isolated: one.isolated }),
  cumFunding: { sinceOpen: '0.0' },
})

const orderOf = ({ id, isBuy, size, limit, reduceOnly, trigger, atMs }: Account['orders'][number]) => ({
  oid: id,
  side: isBuy ? 'B' : 'A',
  sz: String(size),
  limitPx: String(limit),
  isTrigger: trigger !== undefined,
  orderType: trigger ? { tp: 'Take Profit Market', sl: 'Stop Market' }[trigger.kind] : 'Limit',
  triggerPx: String(trigger?.price ?? 0),
  reduceOnly,
  timestamp: atMs,
})
