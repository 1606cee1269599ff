import { useState } from 'react'

import { Columns } from '#app/ui/Columns.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { orderKey } from '#trading/kuru/ledgers/ledgerLists.ts'
import type { KuruMarket } from '#trading/kuru/legacy/kuruProtocol.ts'
import { cancelKuruOrders } from '#trading/kuru/legacy/kuruTrades.ts'
import { KuruScreen, type KuruTab } from '#trading/kuru/screens/KuruScreen.tsx'
import { Fills, LedgerOrder, namesOf, OpenOrders } from '#trading/kuru/screens/orderLists.tsx'
import { useBookT } from '#trading/kuru/screens/texts.ts'
import { figure } from '#trading/kuru/screens/ticket.ts'

import { KuruMarketsTab } from './KuruMarketsTab.tsx'
import { useKuruV1T } from './texts.ts'
import { TradeTab1 } from './TradeTab1.tsx'
import { type KuruV1, useKuruV1 } from './useKuruV1.ts'

/** The earlier protocol, for finishing and withdrawing what is still there. */
export function KuruV1Panel({
  account,
  onClose,
  onSwitch,
}: {
  account: WalletAccount
  onClose: () => void
  onSwitch: () => void
}) {
  const t = useKuruV1T()
  const [tab, setTab] = useState<KuruTab>('trade')
  const kuru = useKuruV1(account)
  const { desk, orders, markets } = kuru
  return (
    <KuruScreen
      bar={{
        title: t('kuru.v1.title'),
        note: t('kuru.v1.subtitle'),
        onBack: () => desk.action.busy || onSwitch(),
      }}
      banner={
        <Notice tone="wait" icon="warn">
          {t('kuru.v1.banner.open')}
        </Notice>
      }
      tabs={['trade', 'orders', 'markets']}
      tab={tab}
      onTab={setTab}
      orderCount={orders?.open.length ?? 0}
      desk={desk}
      loading={kuru.loading}
      error={kuru.error}
      onClose={onClose}
    >
      {tab === 'trade' && <TradeTab1 kuru={kuru} />}
      {tab === 'orders' && orders && (
        <Columns>
          <OpenOrders1 kuru={kuru} />
          <Fills fills={orders.fills} markets={markets} />
        </Columns>
      )}
      {tab === 'markets' && <KuruMarketsTab desk={desk} market={kuru.form.market} />}
    </KuruScreen>
  )
}

function OpenOrders1({ kuru: { desk, form, markets, orders } }: { kuru: KuruV1 }) {
  const t = useKuruV1T()
  const book = useBookT()
  const open = orders?.open ?? []
  const { market } = form
  const here = open.filter(({ marketId }) => marketId === market?.id)
  const cancelOf = (its: KuruMarket | undefined, which: typeof open) => ({
    disabled: desk.blocked || !its,
    onClick: () => {
      if (!its) return
      // The freed margin is withdrawn from the card of its market.
      form.choose(its.id)
      const ids = which.map(({ orderId }) => BigInt(orderId))
      desk.run(
        (trader) => cancelKuruOrders(trader, its, ids),
        () => book('kuru.done'),
      )
    },
  })
  return (
    <OpenOrders
      count={open.length}
      cancelAll={
        market !== undefined && here.length > 1 && { market: market.label, ...cancelOf(market, here) }
      }
    >
      {open.map((order) => {
        const { label, base } = namesOf(markets, order.marketId)
        const notes = [
          t('kuru.v1.order.left', { left: figure(order.live.size), size: figure(order.size), base }),
          book(order.postOnly ? 'kuru.orders.postOnly' : 'kuru.orders.limit'),
        ]
        const cancel = cancelOf(
          markets.find(({ id }) => id === order.marketId),
          [order],
        )
        return (
          <LedgerOrder key={orderKey(order)} order={order} market={label} notes={notes} cancel={cancel} />
        )
      })}
    </OpenOrders>
  )
}
