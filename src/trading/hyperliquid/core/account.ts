/*
 * Turns raw account replies into one view of equity, free money and positions, and later reprices
 * that view without asking the venue again. `accountView` sums by account mode: either the spot
 * USDC backs every exchange, or each exchange has money of its own. `equityAt` and `crossBacking`
 * start from the finished view and add only the change in profit since it was read. A figure that
 * is unknown in the view stays unknown after repricing.
 */
import { asList, asNumber, asRecord, asText } from '#lib/asValue.ts'
import { type Backing, backingOf, type PerpPosition, positionAt } from '#trading/perps/core/perpMaths.ts'

import { HL_USDC_TOKEN } from './constants.ts'
import { type HlMarket, symbolOf } from './markets.ts'

export interface HlPosition extends PerpPosition {
  readonly coin: string
  readonly dex: string
  readonly isolated: boolean
  /** What the position has paid; negative when it was paid. */
  readonly fundingSinceOpen: number
}

/** What rests on an answer that is missing is undefined, never 0. */
export interface HlAccountView {
  /** One balance backs every exchange. */
  readonly single: boolean | undefined
  readonly equity: number | undefined
  readonly free: number | undefined
  readonly freeByDex: Readonly<Record<string, number | undefined>>
  /** What stands behind the cross positions of an exchange. Portfolio margin has rules of its own. */
  readonly worthByDex: Readonly<Record<string, number | undefined>>
  /** The positions of the exchanges that answered. */
  readonly positions: readonly HlPosition[]
}

/**
 * An absent or unreadable figure counts as 0, so whether the reply itself is missing has to be
 * checked apart from this.
 */
const figure = (record: unknown, name: string) => asNumber(asRecord(record)[name]) ?? 0
const sum = (figures: readonly number[]) => figures.reduce((total, one) => total + one, 0)

export function positionsOf(dex: string, state: unknown): HlPosition[] {
  return asList(asRecord(state)['assetPositions']).flatMap((entry) => {
    const position = asRecord(asRecord(entry)['position'])
    const coin = asText(position['coin'])
    // The sign is the side: -2 becomes a short of size 2. A size of 0, or one that can't be read,
    // is no position.
    const signedSize = figure(position, 'szi')
    if (signedSize === 0) return []
    return {
      coin,
      symbol: symbolOf(coin),
      dex,
      isLong: signedSize > 0,
      size: Math.abs(signedSize),
      entry: figure(position, 'entryPx'),
      notional: figure(position, 'positionValue'),
      pnl: figure(position, 'unrealizedPnl'),
      roe: figure(position, 'returnOnEquity'),
      liquidation: asNumber(position['liquidationPx']),
      margin: figure(position, 'marginUsed'),
      leverage: figure(position['leverage'], 'value'),
      isolated: asRecord(position['leverage'])['type'] === 'isolated',
      fundingSinceOpen: figure(position['cumFunding'], 'sinceOpen'),
    }
  })
}

/** Takes undefined for an answer that is missing. */
export function accountView(
  mode: string | undefined,
  spot: unknown,
  dexes: readonly { dex: string; state: unknown }[],
): HlAccountView {
  const positions = dexes.flatMap(({ dex, state }) => positionsOf(dex, state))
  // A missing mode also gives false here, so the code below tests `mode` itself before it relies
  // on `single`.
  const single = mode === 'unifiedAccount' || mode === 'portfolioMargin'
  const { balances, tokenToAvailableAfterMaintenance } = asRecord(spot)
  const usdc = asList(balances).find((balance) => asRecord(balance)['token'] === HL_USDC_TOKEN)
  const usdcTotal = figure(usdc, 'total')
  // A total of 100 with 30 on hold leaves 70; a hold above the total gives 0, not a debt.
  const spotFree = Math.max(0, usdcTotal - figure(usdc, 'hold'))
  const available = asList(tokenToAvailableAfterMaintenance)
    .map(asList)
    .find(([token]) => token === HL_USDC_TOKEN)?.[1]
  // The venue's own figure can only lower the free amount: with 70 free in spot, 50 gives 50,
  // while 90 or no figure gives 70.
  const sharedFree = Math.max(0, Math.min(asNumber(available) ?? spotFree, spotFree))
  const freeOn = (state: unknown) => {
    // Only the reply that the money comes from has to be there: with a single balance an exchange
    // that failed still gets its free figure from spot.
    if (mode === undefined || (single ? spot : state) === undefined) return undefined
    return single ? sharedFree : figure(state, 'withdrawable')
  }
  const valueOf = (state: unknown) => figure(asRecord(state)['marginSummary'], 'accountValue')
  // A single balance leaves out the profit of isolated positions: spot 100, cross profit 5 and
  // isolated profit 3 make an equity of 105. Otherwise the exchanges' account values are added to
  // the spot USDC.
  const beyondSpot = single
    ? positions.filter(({ isolated }) => !isolated).map(({ pnl }) => pnl)
    : dexes.map(({ state }) => valueOf(state))
  // One missing reply makes the equity unknown, as a partial sum would look like a loss.
  const isWhole = ![mode, spot, ...dexes.map(({ state }) => state)].includes(undefined)
  const equity = isWhole ? usdcTotal + sum(beyondSpot) : undefined
  const worthOn = (state: unknown) => {
    if (mode === undefined || state === undefined || mode === 'portfolioMargin') return undefined
    // With a single balance this is the worth of the whole account, so a missing reply from
    // another exchange leaves it undefined here too.
    return single ? equity : valueOf(state)
  }
  const byDex = (of: (state: unknown) => number | undefined) =>
    Object.fromEntries(dexes.map(({ dex, state }) => [dex, of(state)]))
  const freeByDex = byDex(freeOn)
  return {
    single: mode === undefined ? undefined : single,
    equity,
    free: freeByDex[''],
    freeByDex,
    worthByDex: byDex(worthOn),
    positions,
  }
}

/** The account's worth with its positions at the prices of now. */
export function equityAt(
  { equity, single, positions }: HlAccountView,
  priceOf: (coin: string) => number,
): number | undefined {
  // Counts the same positions as `equity` did, so isolated ones are skipped under a single
  // balance. An equity of 100 read at a profit of 5 becomes 103 when the profit is 8.
  const counted = positions.filter(({ isolated }) => !(single && isolated))
  return equity === undefined
    ? undefined
    : equity + sum(counted.map((one) => positionAt(one, priceOf(one.coin)).pnl - one.pnl))
}

/** What keeps a cross position on a market open, at the prices of now. Nothing where that can't be told. */
export function crossBacking(
  { worthByDex, single, positions }: HlAccountView,
  { coin, dex }: Pick<HlMarket, 'coin' | 'dex'>,
  priceOf: (coin: string) => number,
  maxLeverageOf: (coin: string) => number | undefined,
): Backing | undefined {
  const worth = worthByDex[dex]
  if (worth === undefined) return undefined
  // Under a single balance the positions of every exchange draw on the same money, so all of them
  // count.
  const open = positions
    .filter((one) => single || one.dex === dex)
    .map((one) => ({ one, position: positionAt(one, priceOf(one.coin)) }))
  // `worth` already holds the profit as it was read, so only the change is added. An isolated
  // position adds 0, because its gains don't back the cross ones.
  const won = open.map(({ one, position }) => (one.isolated ? 0 : position.pnl - one.pnl))
  return backingOf(
    worth + sum(won),
    open.map(({ position }) => ({
      position,
      isolated: position.isolated,
      maxLeverage: maxLeverageOf(position.coin),
      isHere: position.coin === coin,
    })),
  )
}

/** False only for an account that is known to be empty. */
export const hasFunds = ({ equity, positions }: HlAccountView): boolean =>
  equity === undefined || equity > 0 || positions.length > 0
