import { humanizeError } from '#app/i18n/humanizeError.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { toast } from '#app/ui/toast.ts'
import { englishNumber } from '#lib/format/englishNumber.ts'
import { formatUsd } from '#lib/format/usd.ts'
import { hasLeverage, placeOrders, setLeverage } from '#trading/hyperliquid/client/exchange.ts'
import { crossBacking, hasFunds } from '#trading/hyperliquid/core/account.ts'
import { MIN_NOTIONAL_USD } from '#trading/hyperliquid/core/constants.ts'
import { type HlMarket, change24h, shownClass } from '#trading/hyperliquid/core/markets.ts'
import { ordersOf, worstFill } from '#trading/hyperliquid/core/orders.ts'
import { EMPTY_FIELDS, ticketOf } from '#trading/perps/core/ticket.ts'
import { fundingText, priceText, sizeText } from '#trading/perps/screen/figures.ts'
import { DeskNews } from '#trading/perps/screen/DeskNews.tsx'
import { PerpsTicket } from '#trading/perps/screen/PerpsTicket.tsx'
import { type Work, orderUnsent } from '#trading/perps/screen/useDesk.ts'
import type { TicketFormState } from '#trading/perps/screen/useTicketForm.ts'
import { usePerpsT } from '#trading/perps/texts.ts'

import { useHyperliquidT } from './texts.ts'
import type { Hyperliquid } from './useHyperliquid.ts'

export function HlTicket({
  hl: { trader, desk, view, listing, marketOf, priceOf },
  market,
  state,
  busy,
}: {
  hl: Hyperliquid
  market: HlMarket
  state: TicketFormState
  busy: boolean
}) {
  const t = useHyperliquidT()
  const perps = usePerpsT()
  const { symbol, coin, onlyIsolated } = market
  const ctx = listing?.ctxs.get(coin)
  const ticket = ticketOf(state.form, {
    price: priceOf(coin),
    markPrice: ctx?.mark,
    maxLeverage: market.maxLeverage,
    sizeDecimals: market.szDecimals,
    freeUsd: view?.freeByDex[market.dex],
    backing: onlyIsolated
      ? 'own'
      : view && crossBacking(view, market, priceOf, (held) => marketOf(held)?.maxLeverage),
    minNotionalUsd: MIN_NOTIONAL_USD,
  })
  const isEmpty = view !== undefined && !hasFunds(view)
  const blockedSplit = view?.single === false && !isEmpty && market.dex !== ''

  const place = async ({ say, once, warn }: Work) => {
    if (!(await hasLeverage(trader, market, ticket.leverage))) {
      say(perps('status.settingLev'))
      await setLeverage(trader, market, ticket.leverage, onlyIsolated).catch(orderUnsent)
    }
    say(perps('status.signingOrder'))
    const orders = ordersOf(market, ticket)
    const statuses = await once({ kind: 'order', what: symbol }, () =>
      placeOrders(trader, orders, orders.length > 1 ? 'normalTpsl' : 'na'),
    )
    const filled = statuses[0]?.filled
    if (filled) {
      const fill = { symbol, size: sizeText(filled.totalSz), price: priceText(filled.avgPx) }
      toast(perps(ticket.isLong ? 'toast.bought' : 'toast.sold', fill), 'positive', 5000)
    } else toast(t('hl.toast.resting', { symbol }), 'info', 4000)
    for (const [at, { kind }] of orders.entries()) {
      const status = statuses[at]
      if (!status) warn(perps('exitUnsure', { symbol }))
      else if (status.error && 'tpsl' in kind)
        warn(perps(`toast.${kind.tpsl}NotPlaced`, { symbol, reason: humanizeError(status.error) }))
    }
    state.change(EMPTY_FIELDS)
  }

  const stats =
    ctx &&
    t('hl.stats', {
      funding: fundingText(ctx.funding),
      volume: englishNumber(ctx.dayVolumeUsd, { notation: 'compact', maximumFractionDigits: 1 }),
    })
  const mode = perps(onlyIsolated ? 'mode.isolated' : 'mode.cross')
  return (
    <PerpsTicket
      market={{ symbol, className: perps(`class.${shownClass(market)}`), change: change24h(ctx), stats }}
      state={state}
      ticket={ticket}
      hasLimitOrders
      worstFill={ticket.price && Number(worstFill(market, ticket.price, ticket.isLong))}
      facts={{ [t('hl.row.margin', { mode })]: formatUsd(ticket.margin) }}
      obstacle={isEmpty ? t('hl.btn.deposit') : blockedSplit ? t('hl.btn.setup') : undefined}
      disabled={busy || desk.unanswered !== undefined}
      working={desk.action.status}
      note={state.form.kind === 'limit' ? t('hl.limitNote') : perps('fillNote')}
      news={<DeskNews desk={desk} busy={busy} />}
      onPlace={() => desk.run(perps('status.placing'), place)}
    >
      {blockedSplit && <Notice icon="info">{t('hl.splitNote')}</Notice>}
    </PerpsTicket>
  )
}
