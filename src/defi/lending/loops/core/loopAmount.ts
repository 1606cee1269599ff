// One amount in the finder, for markets that take different coins.

import { asNumber } from '#lib/asValue.ts'
import { plainAmountText } from '#lib/amounts/displayNumber.ts'

import type { LoopMarket } from './LoopMarket.ts'
import { debtUnitUsd } from './marketFigures.ts'

export interface LoopCoin {
  readonly symbol: string
  /** "native" for MON. */
  readonly address: string
  /** Dollars for one; NaN when nobody knows. */
  readonly usd: number
}

/** What somebody has typed, beside the coin that the form was for. */
export interface TypedAmount {
  readonly text: string
  readonly coin: LoopCoin
  readonly inUsd: boolean
}

const USUAL_AMOUNT = '1000'

export const monCoin = (usd: number): LoopCoin => ({ symbol: 'MON', address: 'native', usd })

/** What a loop on this market is paid in with. */
export function depositCoinOf(market: LoopMarket, monUsd: number): LoopCoin {
  if (market.exec?.adapter === 'neverland') return monCoin(monUsd)
  const { symbol, address } = market.debt
  return { symbol, address, usd: debtUnitUsd(market, monUsd) }
}

/**
 * The amount in a market's coin: what was typed, by its worth where that was in another coin. Until then it is what there is to
 * put in, `most`, or the usual amount where that is nothing.
 */
export function amountIn(coin: LoopCoin, typed: TypedAmount | undefined, most: string | undefined): string {
  if (!typed) return most || USUAL_AMOUNT
  if (!typed.inUsd && typed.coin.address === coin.address) return typed.text
  return worthText(typed, typed.inUsd ? 1 : typed.coin.usd, coin.usd, 6)
}

export function dollarText(coin: LoopCoin, typed: TypedAmount | undefined, amount: string): string {
  return typed?.inUsd ? typed.text : worthText({ text: amount }, coin.usd, 1, 2)
}

function worthText({ text }: Pick<TypedAmount, 'text'>, from: number, to: number, places: number): string {
  const worth = ((asNumber(text) ?? 0) * from) / to
  // A float's noise would be cut to 49.999999.
  return worth > 0 && Number.isFinite(worth) ? plainAmountText(Number(worth.toPrecision(12)), places) : ''
}
