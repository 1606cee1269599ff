import type { ReactNode } from 'react'

import { GhostRows } from '#app/ui/GhostRows.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Section } from '#app/ui/Section.tsx'
import { HeldRows } from '#app/ui/trade/HeldRows.tsx'
import { OrderRow } from '#app/ui/trade/OrderRow.tsx'
import { usePerpsT } from '#trading/perps/texts.ts'

import { priceText, sizeText } from './figures.ts'

export interface ShownOrder {
  readonly id: number
  readonly symbol: string
  readonly isBuy: boolean
  /** 0 for an order that closes whatever there is. */
  readonly size: number
  readonly type: string
  readonly price: number | null
  readonly closes: boolean
  readonly cancel: () => void
}

export function PositionList({
  cards,
  orders,
  ordersNote,
  disabled,
}: {
  /** Undefined while the account isn't known: that is not "no positions". */
  cards: readonly ReactNode[] | undefined
  orders: readonly ShownOrder[]
  /** Why some may be missing. */
  ordersNote?: string | undefined
  disabled: boolean
}) {
  const t = usePerpsT()
  if (!cards) return <GhostRows count={1} />
  return (
    <>
      <HeldRows className="z-cols" none={<p className="z-text">{t('noPositions')}</p>}>
        {cards}
      </HeldRows>
      {orders.length > 0 && (
        <Section title={t('orders.title')}>
          <HeldRows className="z-pane z-rows">
            {orders.map(({ id, symbol, isBuy, size, type, price, closes, cancel }) => (
              <OrderRow
                key={id}
                isBuy={isBuy}
                name={
                  <>
                    <b>{t(isBuy ? 'orders.buy' : 'orders.sell')}</b> {size > 0 && sizeText(size)} {symbol}
                  </>
                }
                price={price ? priceText(price) : ''}
                note={closes ? `${type} · ${t('orders.closes')}` : type}
                cancel={{ onClick: cancel, disabled }}
              />
            ))}
          </HeldRows>
        </Section>
      )}
      {ordersNote && (
        <Notice tone="wait" icon="offline">
          {ordersNote}
        </Notice>
      )}
    </>
  )
}
