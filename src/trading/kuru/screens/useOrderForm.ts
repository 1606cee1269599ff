import { useState } from 'react'

import { normalizeAmountText } from '#lib/amounts/amountInput.ts'
import { proposedPrice } from '#lib/amounts/proposedFigure.ts'
import { numToPlain } from '#lib/amounts/scaleDecimal.ts'
import type { KuruPrefill } from '#trading/panelArgs.ts'

import type { BookMarket, TypedOrder } from './ticket.ts'

export interface OrderForm<Market> extends TypedOrder {
  /** The chosen market, as last read; the list's first when none was chosen. */
  readonly market: Market | undefined
  /** The chosen market is missing from the latest list. */
  readonly isStale: boolean
  /** Nobody has typed the price. */
  readonly isProposed: boolean
  readonly choose: (id: string) => void
  readonly setSide: (isBuy: boolean) => void
  /** A price of the book. */
  readonly pick: (price: string) => void
  readonly change: (fields: Partial<Pick<TypedOrder, 'price' | 'size' | 'postOnly'>>) => void
}

/** The chosen market and its ticket. Price and size belong to one market, and never carry over to another. */
export function useOrderForm<Market extends BookMarket>(
  markets: readonly Market[] | undefined,
  initialId: string | undefined,
  prefill: KuruPrefill = {},
): OrderForm<Market> {
  const [form, setForm] = useState({
    id: initialId,
    isBuy: prefill.side?.toLowerCase() !== 'sell',
    // Undefined until it is filled from the book. A field that the person empties stays empty, and so does one for a
    // proposed "120k": the market's price is another.
    price: prefill.price ? proposedPrice(prefill.price) : undefined,
    isProposed: true,
    size: normalizeAmountText(prefill.size),
    postOnly: true,
  })
  const [shown, setShown] = useState<Market>()
  const update = (fields: Partial<typeof form>) => setForm((now) => ({ ...now, ...fields }))
  const choose = (id: string) => update({ id, price: undefined, size: '' })

  const listed = markets?.find(({ id }) => id === form.id)
  const market = listed ?? (shown?.id === form.id ? shown : undefined) ?? markets?.[0]
  if (market !== shown) setShown(market)
  const best = (form.isBuy ? market?.bestBid : market?.bestAsk) ?? 0
  if (market && market.id !== form.id) choose(market.id)
  else if (form.price === undefined && best > 0)
    update({ price: numToPlain(Number(best.toPrecision(6))), isProposed: true })

  return {
    ...form,
    price: form.price ?? '',
    market,
    isStale: market !== undefined && !listed,
    choose,
    setSide: (isBuy) => update({ isBuy, price: undefined }),
    pick: (price) => update({ price, isProposed: true }),
    change: (fields) => update({ ...fields, ...(fields.price !== undefined && { isProposed: false }) }),
  }
}
