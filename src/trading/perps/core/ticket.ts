import { proposedPrice } from '#lib/amounts/proposedFigure.ts'

import { type Backing, crossLiquidation, estimateLiquidation, exceeds, sizeFor } from './perpMaths.ts'

/** As a proposal gives it. */
export type PerpsPrefill = Readonly<
  Partial<Record<'market' | 'side' | 'amount' | 'leverage', string | undefined>>
>

export type PerpsTab = 'trade' | 'positions' | 'money'

export interface TicketForm {
  readonly isLong: boolean
  readonly kind: 'market' | 'limit'
  readonly limitPrice: string
  readonly margin: string
  readonly leverage: number
  readonly takeProfit: string
  readonly stopLoss: string
}

/** Cleared when the market changes. */
export const EMPTY_PRICES = { limitPrice: '', takeProfit: '', stopLoss: '' }
export const EMPTY_FIELDS = { ...EMPTY_PRICES, margin: '' }

export const firstTab = ({ side }: PerpsPrefill): PerpsTab =>
  side?.toLowerCase() === 'close' ? 'positions' : 'trade'

const USUAL_LEVERAGE = 3

export function firstForm({ side, amount, leverage }: PerpsPrefill): TicketForm {
  const times = Number(leverage?.trim().replace(/\s*[x×]$/i, '') ?? USUAL_LEVERAGE)
  const isLeverage = Number.isInteger(times) && times >= 1
  return {
    ...EMPTY_FIELDS,
    isLong: side?.toLowerCase() !== 'short',
    kind: 'market',
    // The proposed margin was meant for the proposed leverage: if that can't be read, both are dropped.
    margin: isLeverage ? proposedPrice(amount) : '',
    leverage: isLeverage ? Math.min(50, times) : USUAL_LEVERAGE,
  }
}

export interface TicketTerms {
  /** 0 while it isn't known. */
  readonly price: number
  /** The same from another answer of the venue, where it gives one. */
  readonly markPrice?: number | undefined
  readonly maxLeverage: number | undefined
  readonly sizeDecimals: number
  readonly freeUsd: number | undefined
  /** What keeps the position open: its own margin, or the whole account. Undefined while nobody can tell. */
  readonly backing: 'own' | Backing | undefined
  readonly minNotionalUsd: number
}

export type Ticket = ReturnType<typeof ticketOf>

/** Beyond this a limit price looks slipped, and a thin book would be traded through to it. */
const MOST_WORSE = 0.05

/** All that follows from a form on one market. Prices that were left empty are 0. */
export function ticketOf(form: TicketForm, terms: TicketTerms) {
  const { isLong } = form
  const { backing, freeUsd = 0 } = terms
  const maxLeverage = terms.maxLeverage || 10
  const leverage = Math.min(form.leverage, maxLeverage)
  const margin = Number(form.margin) || 0
  const notional = margin * leverage
  const limitPrice = form.kind === 'limit' ? Number(form.limitPrice) || 0 : 0
  // A short sells at the market's price, however low its limit. Sized by that limit, it would be many times as large.
  const wanted = limitPrice || terms.price
  const reference = isLong ? wanted : Math.max(wanted, terms.price)
  // Nor does one answer that is far too low make it larger.
  const sizedBy = isLong ? reference : Math.max(reference, terms.markPrice ?? 0)
  const size = sizeFor(margin, leverage, sizedBy, terms.sizeDecimals)
  const liquidation =
    typeof backing === 'object'
      ? // What isn't free would be deposited first.
        crossLiquidation(reference, isLong ? Number(size) : -Number(size), maxLeverage, {
          ...backing,
          usd: backing.usd + Math.max(0, margin - freeUsd),
        })
      : backing && estimateLiquidation(reference, isLong, leverage, maxLeverage)
  const takeProfit = Number(form.takeProfit) || 0
  const stopLoss = Number(form.stopLoss) || 0
  const isBetter = (price: number, than: number) => (isLong ? price > than : price < than)
  const isStopLate =
    stopLoss > 0 && !!liquidation && isBetter(reference, liquidation) && !isBetter(stopLoss, liquidation)
  const faults = {
    tooSmall: margin > 0 && notional < terms.minNotionalUsd,
    notFree: terms.freeUsd !== undefined && exceeds(margin, terms.freeUsd),
    limitPrice:
      limitPrice > 0 && terms.price > 0 && (limitPrice / terms.price - 1) * (isLong ? 1 : -1) > MOST_WORSE,
    takeProfit: takeProfit > 0 && !isBetter(takeProfit, reference),
    // On cross margin liquidation moves with the other positions, so it refuses no stop-loss.
    stopLoss: stopLoss > 0 && (!isBetter(reference, stopLoss) || (backing === 'own' && isStopLate)),
    // A typed take-profit or stop-loss that can't be read blocks the order: it must not go without it.
    unreadable: [form.takeProfit, form.stopLoss].some((text) => Number.isNaN(Number(text))),
  }
  const isReady =
    terms.price > 0 &&
    terms.freeUsd !== undefined &&
    Number(size) > 0 &&
    (form.kind === 'market' || limitPrice > 0) &&
    !Object.values(faults).includes(true)
  return {
    ...terms,
    isLong,
    maxLeverage,
    leverage,
    margin,
    notional,
    limitPrice,
    size,
    liquidation,
    takeProfit,
    stopLoss,
    isStopLate,
    faults,
    isReady,
  }
}
