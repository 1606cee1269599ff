import { asList, asNumber, asRecord, asText } from '#lib/asValue.ts'
import type { PerpPosition } from '#trading/perps/core/perpMaths.ts'

import { HL_USDC_TOKEN } from './constants.ts'
import { symbolOf } from './markets.ts'

export interface HlPosition extends PerpPosition {
  readonly coin: string
  readonly dex: string
  readonly isolated: boolean
  /** What the position has paid; negative when it was paid. */
  readonly fundingSinceOpen: number
}

export interface HlAccountView {
  readonly mode: string
  /** One balance backs every exchange. */
  readonly single: boolean
  readonly equity: number
  readonly free: number
  readonly freeByDex: Readonly<Record<string, number>>
  readonly positions: readonly HlPosition[]
}

const figure = (record: unknown, name: string) => asNumber(asRecord(record)[name]) ?? 0
const sum = (figures: readonly number[]) => figures.reduce((total, one) => total + one, 0)

export function positionsOf(dex: string, state: unknown): HlPosition[] {
  return asList(asRecord(state)['assetPositions']).flatMap((entry) => {
    const position = asRecord(asRecord(entry)['position'])
    const coin = asText(position['coin'])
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

export function accountView(
  mode: string,
  spot: unknown,
  dexes: readonly { dex: string; state: unknown }[],
): HlAccountView {
  const positions = dexes.flatMap(({ dex, state }) => positionsOf(dex, state))
  const single = mode === 'unifiedAccount' || mode === 'portfolioMargin'
  const { balances, tokenToAvailableAfterMaintenance } = asRecord(spot)
  const usdc = asList(balances).find((balance) => asRecord(balance)['token'] === HL_USDC_TOKEN)
  const usdcTotal = figure(usdc, 'total')
  const spotFree = Math.max(0, usdcTotal - figure(usdc, 'hold'))
  const available = asList(tokenToAvailableAfterMaintenance)
    .map(asList)
    .find(([token]) => token === HL_USDC_TOKEN)?.[1]
  const sharedFree = Math.max(0, Math.min(asNumber(available) ?? spotFree, spotFree))
  const freeByDex = Object.fromEntries(
    dexes.map(({ dex, state }) => [dex, single ? sharedFree : figure(state, 'withdrawable')]),
  )
  const beyondSpot = single
    ? positions.filter(({ isolated }) => !isolated).map(({ pnl }) => pnl)
    : dexes.map(({ state }) => figure(asRecord(state)['marginSummary'], 'accountValue'))
  const free = single ? sharedFree : (freeByDex[''] ?? 0)
  return { mode, single, equity: usdcTotal + sum(beyondSpot), free, freeByDex, positions }
}

export const hasFunds = ({ equity, positions }: HlAccountView): boolean => equity > 0 || positions.length > 0
