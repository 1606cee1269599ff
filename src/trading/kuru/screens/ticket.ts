import { humanizeError } from '#app/i18n/humanizeError.ts'
import { feeOf } from '#core/chains/fees.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { formatAmount } from '#lib/format/amount.ts'
import {
  fromBookPrice2,
  fromBookSize2,
  type Precisions,
  quoteAtoms,
  type SideToken,
} from '#portfolio/kuru/core/kuru2Units.ts'

export interface BookMarket {
  readonly id: string
  readonly label: string
  readonly base: string
  readonly quote: string
  readonly bestBid: number
  readonly bestAsk: number
  readonly params: Precisions & { readonly quoteDecimals: number }
}

export interface TypedOrder {
  readonly isBuy: boolean
  readonly price: string
  readonly size: string
  readonly postOnly: boolean
}

/** What there is of one token, in atoms: free on the venue, and in the wallet; undefined where it can't be read. */
export interface Funds {
  readonly free: bigint | undefined
  readonly wallet: bigint | undefined
}

/** A protocol's verdict on an order, in book units and atoms. */
interface Checked {
  readonly price: bigint
  readonly size: bigint
  readonly need: bigint
  readonly feeBasis: bigint
  /** All that the wallet must hold when this much is deposited first. */
  readonly walletNeed: (deposit: bigint) => bigint
}

export interface Ticket {
  /** The token that the order locks. */
  readonly token: SideToken
  readonly funds: Funds | undefined
  readonly order?: {
    readonly price: number
    readonly size: number
    readonly total: number
    readonly need: bigint
    readonly fee: bigint
    readonly deposit: bigint
    /** What the wallet lacks; undefined while a balance isn't known. */
    readonly missing: bigint | undefined
  }
  /** Why the book would refuse it. */
  readonly fault?: string
  /** The price that would be sent, or else the typed one. */
  readonly price: number
  readonly crosses: boolean
  /** By how many percent it may trade at a worse price than the best one. */
  readonly worseByPct: number
}

export function ticketOf(
  market: BookMarket,
  typed: TypedOrder,
  token: SideToken,
  funds: Funds | undefined,
  check: () => Checked,
): Ticket {
  const at = (price: number): Ticket => {
    const best = typed.isBuy ? market.bestAsk : market.bestBid
    const crosses = best > 0 && reaches(typed.isBuy, price, best)
    return { token, funds, price, crosses, worseByPct: crosses ? Math.abs(price / best - 1) * 100 : 0 }
  }
  const typedPrice = Number(typed.price) || 0
  if (!(typedPrice > 0 && Number(typed.size) > 0)) return at(typedPrice)
  try {
    const { price, size, need, feeBasis, walletNeed } = check()
    const { params } = market
    const { free, wallet } = funds ?? {}
    const deposit = free === undefined ? 0n : beyond(need, free)
    const order = {
      price: fromBookPrice2(price, params),
      size: fromBookSize2(size, params),
      total: displayNumber(quoteAtoms(price, size, params), params.quoteDecimals),
      need,
      fee: feeOf(feeBasis),
      deposit,
      missing: free === undefined || wallet === undefined ? undefined : beyond(walletNeed(deposit), wallet),
    }
    return { ...at(order.price), order }
  } catch (error) {
    return { ...at(typedPrice), fault: humanizeError(error) }
  }
}

const beyond = (need: bigint, have: bigint) => (need > have ? need - have : 0n)

/** Whether an order at `price` would trade with one of the other side at `other`. */
export const reaches = (isBuy: boolean, price: number, other: number): boolean =>
  price > 0 && (isBuy ? price >= other : price <= other)

export const figure = (value: number): string => formatAmount(value, 6)

/** "12.5 USDC"; "—" for what isn't known. */
export function amountOf(raw: bigint | undefined, { decimals, symbol }: SideToken): string {
  return raw === undefined ? '—' : `${figure(displayNumber(raw, decimals))} ${symbol}`
}
