import type { ReactNode } from 'react'

import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { Button } from '#app/ui/Button.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { HeldRows } from '#app/ui/trade/HeldRows.tsx'
import { OrderRow } from '#app/ui/trade/OrderRow.tsx'
import { formatUnixTime } from '#lib/format/time.ts'
import type { KuruFillRecord, OrderRecord } from '#trading/kuru/ledgers/ledgerLists.ts'

import { useBookT } from './texts.ts'
import { type BookMarket, figure } from './ticket.ts'

const FILLS_SHOWN = 50

const withSide = (text: string) => renderRichText(text, { b: (side) => <b>{side}</b> })

/** A market that isn't in the list goes by its id. */
export function namesOf(markets: readonly Pick<BookMarket, 'id' | 'label' | 'base'>[], id: string) {
  return markets.find((market) => market.id === id) ?? { label: id, base: '' }
}

/** `cancelAll` is offered for a market with more than one order. */
export function OpenOrders({
  count,
  cancelAll,
  children,
}: {
  count: number
  cancelAll: { market: string; disabled: boolean; onClick: () => void } | false
  children: ReactNode
}) {
  const t = useBookT()
  return (
    <Section title={t(count > 0 ? 'kuru.orders.title' : 'kuru.orders.none')}>
      <div className="z-group">
        <HeldRows className="z-pane z-rows" none={<p className="z-note">{t('kuru.orders.noneHint')}</p>}>
          {children}
        </HeldRows>
        {cancelAll && (
          <Button intent="ghost" disabled={cancelAll.disabled} onClick={cancelAll.onClick}>
            {t('kuru.orders.cancelAll', { market: cancelAll.market })}
          </Button>
        )}
      </div>
    </Section>
  )
}

export function LedgerOrder({
  order,
  market,
  notes,
  cancel,
}: {
  order: OrderRecord<string>
  market: string
  notes: readonly string[]
  cancel?: { onClick: () => void; disabled: boolean }
}) {
  const t = useBookT()
  return (
    <OrderRow
      isBuy={order.isBuy}
      name={withSide(t(order.isBuy ? 'kuru.orders.buy' : 'kuru.orders.sell', { market }))}
      price={figure(order.price)}
      note={notes.join(' · ')}
      time={formatUnixTime((order.closedAt ?? order.placedAt) / 1000)}
      {...(cancel && { cancel })}
    />
  )
}

export function Fills({
  fills,
  markets,
}: {
  fills: readonly KuruFillRecord[]
  markets: readonly BookMarket[]
}) {
  const t = useBookT()
  if (fills.length === 0) return null
  return (
    <Section title={t('kuru.fills.title')}>
      <div className="z-group">
        <Rows>
          {fills.slice(0, FILLS_SHOWN).map(({ txHash, orderId, marketId, isBuy, price, size, role, at }) => (
            <OrderRow
              key={`${txHash} ${orderId} ${price} ${size}`}
              isBuy={isBuy}
              name={withSide(
                t(isBuy ? 'kuru.fills.bought' : 'kuru.fills.sold', {
                  market: namesOf(markets, marketId).label,
                }),
              )}
              price={`${figure(size)} @ ${figure(price)}`}
              note={t(`kuru.role.${role}`)}
              time={formatUnixTime(at / 1000)}
            />
          ))}
        </Rows>
        <p className="z-note">{t('kuru.fills.note')}</p>
      </div>
    </Section>
  )
}

export const chipOf = ({ id, label, bestBid }: BookMarket) => ({
  id,
  name: label,
  note: bestBid > 0 ? figure(bestBid) : '—',
})
