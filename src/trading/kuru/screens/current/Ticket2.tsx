import { useMemo } from 'react'

import { joinSentences } from '#app/i18n/joinSentences.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { toast } from '#app/ui/toast.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { formatAmount } from '#lib/format/amount.ts'
import { fromBookSize2, type Kuru2Market, sideToken } from '#portfolio/kuru/core/kuru2Units.ts'
import { checkOrder2, feeRateFor, type Kuru2Fees } from '#trading/kuru/current/checkOrder2.ts'
import { isFeeFreeMarket, kuru2OrderFee, walletNeed } from '#trading/kuru/current/kuru2OrderFee.ts'
import { describePlacement } from '#trading/kuru/current/parseKuru2Receipt.ts'
import { type Kuru2Placement, placeKuru2 } from '#trading/kuru/current/placeKuru2.ts'
import { OrderTicket } from '#trading/kuru/screens/OrderTicket.tsx'
import {
  amountOf,
  figure,
  type Funds,
  reaches,
  type Ticket,
  ticketOf,
  type TypedOrder,
} from '#trading/kuru/screens/ticket.ts'

import { useKuruV2T } from './texts.ts'
import type { KuruV2 } from './useKuruV2.ts'

const USUAL_FEES: Kuru2Fees = { makerPps: 1000n, takerPps: 2000n }

export function Ticket2({ kuru, market }: { kuru: KuruV2; market: Kuru2Market }) {
  const t = useKuruV2T()
  const { desk, form, standing, orders } = kuru
  const { isBuy, price, size, postOnly } = form
  const fees = standing?.fees ?? USUAL_FEES
  const funds = standing?.[isBuy ? 'quote' : 'base']
  const ticket = useMemo(
    () => ticket2(market, { isBuy, price, size, postOnly }, fees, funds),
    [market, isBuy, price, size, postOnly, fees, funds],
  )
  const crossed = (postOnly ? [] : (orders?.open ?? [])).filter(
    (own) => own.marketId === market.id && own.isBuy !== isBuy && reaches(isBuy, ticket.price, own.price),
  )
  const place = () =>
    desk.run(
      (trader) => placeKuru2({ ...trader, market, isBuy, price, size, postOnly }),
      (placement) => {
        form.change({ size: '' })
        if (placement.receipt.placed.length === 0) toast(describePlacement(placement.receipt), 'info')
        return placementText(t, market, ticket, placement)
      },
    )
  const { minQuoteNotional, quoteDecimals, state } = market.params
  return (
    <OrderTicket
      market={market}
      form={form}
      ticket={ticket}
      desk={desk}
      rates={{ maker: rateText(fees.makerPps), taker: rateText(fees.takerPps) }}
      fee={isFeeFreeMarket(market) ? 'none' : postOnly ? 'exact' : 'upTo'}
      note={t('kuru.v2.minOrder', {
        amount: formatAmount(displayNumber(minQuoteNotional, quoteDecimals), 2),
        quote: market.quote,
      })}
      halted={state !== 0}
      onPlace={place}
    >
      {crossed.length > 0 && (
        <Notice tone="wait" icon="warn">
          {t(`kuru.v2.selfCross.${isBuy ? 'sell' : 'buy'}.${crossed.length > 1 ? 'other' : 'one'}`, {
            prices: crossed.map((own) => figure(own.price)).join(', '),
          })}
        </Notice>
      )}
    </OrderTicket>
  )
}

function ticket2(market: Kuru2Market, typed: TypedOrder, fees: Kuru2Fees, funds: Funds | undefined): Ticket {
  const { isBuy, price, size, postOnly } = typed
  return ticketOf(market, typed, sideToken(market, isBuy ? 'quote' : 'base'), funds, () => {
    const check = checkOrder2(market.params, isBuy, price, size, feeRateFor(fees, postOnly), {
      mayTake: !postOnly,
    })
    const fee = kuru2OrderFee(market, isBuy, check)
    return { ...check, feeBasis: fee.basisRaw, walletNeed: (deposit) => walletNeed(deposit, fee) }
  })
}

const rateText = (pps: bigint) => `${(Number(pps) / 100_000).toFixed(pps % 1000n === 0n ? 2 : 3)}%`

function placementText(
  t: ReturnType<typeof useKuruV2T>,
  { base, params }: Kuru2Market,
  { order, token }: Ticket,
  placement: Kuru2Placement,
): string {
  const { receipt, feeRaw, feeError, unusedRaw } = placement
  const n = receipt.removed.length
  const size = fromBookSize2(placement.size, params)
  const sentences = [
    describePlacement(receipt),
    n > 0 && t(`kuru.v2.placed.selfCancelled.${n > 1 ? 'other' : 'one'}`, { n }),
    size !== order?.size && t('kuru.v2.placed.sized', { size: formatAmount(size, 10), base }),
    feeError !== undefined && t('kuru.v2.placed.feeFailed', { error: feeError }),
    feeRaw > 0n && t('kuru.v2.placed.fee', { amount: amountOf(feeRaw, token) }),
    unusedRaw > 0n && t('kuru.v2.placed.unused', { amount: amountOf(unusedRaw, token) }),
  ]
  return joinSentences(...sentences)
}
