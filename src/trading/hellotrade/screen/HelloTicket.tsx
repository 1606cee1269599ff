import { humanizeError } from '#app/i18n/humanizeError.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { toast } from '#app/ui/toast.ts'
import { UNKNOWN } from '#lib/format/englishNumber.ts'
import { formatUsd } from '#lib/format/usd.ts'
import { updateHelloTradeLeverage } from '#trading/hellotrade/client/rest.ts'
import {
  HELLOTRADE_FEE_PCT,
  HELLOTRADE_MIN_NOTIONAL,
  entryOrder,
  exitOrders,
  helloTradeBacking,
  helloTradeChange24h,
  helloTradeClassOf,
  helloTradeMark,
} from '#trading/hellotrade/core/markets.ts'
import type { HelloTradeInstrument } from '#trading/hellotrade/core/records.ts'
import { leverageMemory } from '#trading/hellotrade/leverageMemory.ts'
import { EMPTY_FIELDS, ticketOf } from '#trading/perps/core/ticket.ts'
import { fundingText } from '#trading/perps/screen/figures.ts'
import { DeskNews } from '#trading/perps/screen/DeskNews.tsx'
import { PerpsTicket } from '#trading/perps/screen/PerpsTicket.tsx'
import { type Work, orderUnsent } from '#trading/perps/screen/useDesk.ts'
import type { TicketFormState } from '#trading/perps/screen/useTicketForm.ts'
import { usePerpsT } from '#trading/perps/texts.ts'
import { mayHaveLanded } from '#trading/perps/unanswered.ts'

import { useTicker } from './feedHooks.ts'
import { connected, sendOrder } from './sendOrder.ts'
import { settleProposal } from './settleProposal.ts'
import { useHelloT } from './texts.ts'
import type { HelloTrade } from './useHelloTrade.ts'

export function HelloTicket({
  hello,
  market,
  state,
}: {
  hello: HelloTrade
  market: HelloTradeInstrument
  state: TicketFormState
}) {
  const t = useHelloT()
  const perps = usePerpsT()
  const { trader, desk, summary } = hello
  const { symbol } = market
  const ticker = useTicker(symbol)
  const ticket = ticketOf(state.form, {
    price: helloTradeMark(ticker),
    maxLeverage: market.maxLeverage,
    sizeDecimals: market.quantityPrecision,
    freeUsd: summary?.withdrawable,
    backing: summary && helloTradeBacking(summary, symbol, hello.markets),
    minNotionalUsd: HELLOTRADE_MIN_NOTIONAL,
  })
  const entry = entryOrder(market, ticket)

  const setLeverage = async ({ say }: Work) => {
    const { leverage } = ticket
    const memory = leverageMemory(trader.account.evmAddress, symbol)
    const isContradicted = summary?.positions.some(
      (open) => open.symbol === symbol && open.leverage !== leverage,
    )
    if (memory.is(leverage) && !isContradicted) return
    say(perps('status.settingLev'))
    // If the answer is lost, either value may hold.
    memory.forget()
    await updateHelloTradeLeverage(trader, market, leverage).catch(orderUnsent)
    memory.keep(leverage)
  }
  const place = async (work: Work) => {
    const connection = connected(hello.connection)
    await setLeverage(work)
    work.say(perps('status.signingOrder'))
    const { orderId, orderStatus } = await work.once({ kind: 'order', what: symbol }, () =>
      settleProposal(
        sendOrder(connection, entry),
        `${entry.isBuy ? 'long' : 'short'} ${entry.quantity} ${symbol}`,
      ),
    )
    for (const exit of exitOrders(market, ticket)) {
      await sendOrder(connection, exit).catch((error: unknown) => {
        const refused = exit.orderType === 'StopLoss' ? 'toast.slNotPlaced' : 'toast.tpNotPlaced'
        work.warn(
          mayHaveLanded(error)
            ? perps('exitUnsure', { symbol })
            : perps(refused, { symbol, reason: humanizeError(error) }),
        )
      })
    }
    const said = t('hello.toast.order', { id: orderId ?? UNKNOWN, status: orderStatus.toLowerCase() })
    toast(said, orderStatus === 'Cancelled' ? 'info' : 'positive', 4000)
    state.change(EMPTY_FIELDS)
  }

  const status = ticker?.status.toLowerCase() || 'trading'
  const rate = ticker?.fundingRate ?? undefined
  const obstacle = hello.region?.ok === false ? 'region' : hello.needsInvite ? 'invite' : 'connecting'
  return (
    <PerpsTicket
      market={{
        symbol,
        className: perps(`class.${helloTradeClassOf(symbol)}`),
        change: helloTradeChange24h(ticker),
        stats: rate === undefined ? undefined : t('hello.funding', { rate: fundingText(rate) }),
      }}
      state={state}
      ticket={ticket}
      worstFill={ticket.price && Number(entry.limitPrice)}
      facts={{ [t('hello.row.fee')]: formatUsd((ticket.notional * HELLOTRADE_FEE_PCT) / 100) }}
      obstacle={hello.isLive ? undefined : t(`hello.btn.${obstacle}`)}
      disabled={desk.action.busy || desk.unanswered !== undefined || status !== 'trading'}
      working={desk.action.status}
      note={perps('fillNote')}
      news={<DeskNews desk={desk} busy={desk.action.busy} />}
      onPlace={() => desk.run(perps('status.placing'), place)}
    >
      {status !== 'trading' && (
        <Notice tone="wait">
          {status === 'closed' || status === 'halted'
            ? t(`hello.market.${status}`)
            : t('hello.market.other', { status })}
        </Notice>
      )}
    </PerpsTicket>
  )
}
