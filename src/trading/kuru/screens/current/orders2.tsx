import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { OrderRow } from '#app/ui/trade/OrderRow.tsx'
import { formatAmount } from '#lib/format/amount.ts'
import { KURU2_MARKETS } from '#portfolio/kuru/core/kuru2Markets.ts'
import { cancelAllKuru2, cancelKuru2 } from '#trading/kuru/current/cancelKuru2.ts'
import type { Kuru2Receipt } from '#trading/kuru/current/parseKuru2Receipt.ts'
import { orderKey } from '#trading/kuru/ledgers/ledgerLists.ts'
import type { Kuru2ForeignOrder } from '#trading/kuru/ledgers/syncKuru2Orders.ts'
import { Fills, LedgerOrder, namesOf, OpenOrders } from '#trading/kuru/screens/orderLists.tsx'
import { useBookT } from '#trading/kuru/screens/texts.ts'
import { figure } from '#trading/kuru/screens/ticket.ts'

import { useKuruV2T } from './texts.ts'
import type { KuruV2 } from './useKuruV2.ts'

/** Those in all markets. */
export function OpenOrders2({ kuru: { desk, form, markets, orders, standing } }: { kuru: KuruV2 }) {
  const t = useKuruV2T()
  const book = useBookT()
  if (!orders) return null
  const { market } = form
  const all = [...orders.open, ...orders.foreign]
  const locked = standing?.locked

  const cancelOf = ({ marketId, slot, orderId }: Kuru2ForeignOrder) => {
    const its = markets.find(({ id }) => id === marketId)
    const order = { slot, orderId: BigInt(orderId) }
    return {
      disabled: desk.blocked || !its,
      onClick: () =>
        its &&
        desk.run(
          (trader) => cancelKuru2(trader, its, [order]),
          (receipt) => cancelText(t, order.orderId, receipt),
        ),
    }
  }
  const cancelAll = market !== undefined &&
    all.filter(({ marketId }) => marketId === market.id).length > 1 && {
      market: market.label,
      disabled: desk.blocked,
      onClick: () =>
        desk.run(
          (trader) => cancelAllKuru2(trader, market),
          () => t('kuru.v2.cancel.all'),
        ),
    }
  return (
    <div className="z-group">
      <OpenOrders count={all.length} cancelAll={cancelAll}>
        {orders.open.map((order) => {
          const { label, base } = namesOf(KURU2_MARKETS, order.marketId)
          const notes = [
            t('kuru.v2.order.placed', { size: figure(order.size), base }),
            book(order.postOnly ? 'kuru.orders.postOnly' : 'kuru.orders.limit'),
            t(order.unverified ? 'kuru.v2.order.unverified' : 'kuru.v2.order.live'),
          ]
          return (
            <LedgerOrder
              key={orderKey(order)}
              order={order}
              market={label}
              notes={notes}
              cancel={cancelOf(order)}
            />
          )
        })}
        {orders.foreign.map((order) => (
          <OrderRow
            key={orderKey(order)}
            name={t('kuru.v2.foreign.title', {
              market: namesOf(KURU2_MARKETS, order.marketId).label,
              id: order.orderId,
            })}
            note={t('kuru.v2.foreign.note')}
            cancel={cancelOf(order)}
          />
        ))}
      </OpenOrders>
      {market && locked && locked.base + locked.quote > 0 && (
        <p className="z-note">
          {t('kuru.v2.locked', {
            market: market.label,
            base: figure(locked.base),
            baseSymbol: market.base,
            quote: formatAmount(locked.quote, 2),
            quoteSymbol: market.quote,
          })}
        </p>
      )}
    </div>
  )
}

/** The venue cancels by slot: between the scan and the block, a newer order can have taken it. */
function cancelText(
  t: ReturnType<typeof useKuruV2T>,
  asked: bigint,
  receipt: Kuru2Receipt | undefined,
): string {
  if (!receipt) return t('kuru.v2.cancel.nothing')
  const removed = receipt.removed.map(({ orderId }) => orderId)
  const ids = removed.flatMap((id) => (id === asked ? [] : `#${id}`)).join(', ')
  if (ids)
    return t(removed.includes(asked) ? 'kuru.v2.cancel.slotTaken' : 'kuru.v2.cancel.slotTakenGone', { ids })
  return t(removed.length > 0 ? 'kuru.v2.cancel.one' : 'kuru.v2.cancel.tooLate')
}

export function PastOrders2({ kuru: { markets, orders } }: { kuru: KuruV2 }) {
  const t = useKuruV2T()
  if (!orders) return null
  return (
    <>
      {orders.closed.length > 0 && (
        <Section title={t('kuru.v2.closed.title')}>
          <Rows>
            {orders.closed.map((order) => {
              const { label, base } = namesOf(KURU2_MARKETS, order.marketId)
              const ending = t(
                order.status === 'cancelled' ? 'kuru.v2.closed.cancelled' : 'kuru.v2.closed.filled',
              )
              return (
                <LedgerOrder
                  key={orderKey(order)}
                  order={order}
                  market={label}
                  notes={[`${figure(order.size)} ${base}`, ending]}
                />
              )
            })}
          </Rows>
        </Section>
      )}
      <Fills fills={orders.fills} markets={markets} />
    </>
  )
}
