import { type ReactNode, useState } from 'react'

import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { Check } from '#app/ui/Check.tsx'
import { type FactList, Facts } from '#app/ui/Facts.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { NumberField } from '#app/ui/NumberField.tsx'
import { Segments } from '#app/ui/Segments.tsx'
import { SideButton } from '#app/ui/trade/SideButton.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import { FEE_BPS } from '#core/chains/fees.ts'
import { formatAmount } from '#lib/format/amount.ts'

import { DeskLines } from './DeskLines.tsx'
import { useBookT } from './texts.ts'
import { amountOf, type BookMarket, figure, type Ticket } from './ticket.ts'
import type { KuruDesk } from './useKuruDesk.ts'
import type { OrderForm } from './useOrderForm.ts'

/** Beyond this a price looks slipped, and a thin book would be traded down to it. */
const MOST_WORSE_PCT = 5

interface OrderTicketProps {
  market: BookMarket
  form: OrderForm<unknown>
  ticket: Ticket
  desk: KuruDesk
  /** The venue's own rates, as texts. */
  rates: { maker: string; taker: string }
  /** How the wallet's fee is charged: on the whole order, on what it does, or not at all. */
  fee: 'exact' | 'upTo' | 'none'
  facts?: FactList
  note?: string
  halted?: boolean
  onPlace: () => void
  /** Warnings, under the fields. */
  children?: ReactNode
}

export function OrderTicket({
  market,
  form,
  ticket,
  desk,
  rates,
  fee,
  facts,
  note,
  halted = false,
  onPlace,
  children,
}: OrderTicketProps) {
  const t = useBookT()
  const { isBuy, price, size, postOnly, change } = form
  const { order, token, funds, fault } = ticket
  const wouldTake = postOnly && ticket.crosses
  const isCovered = order?.missing === 0n
  const isFarOff = !postOnly && ticket.worseByPct > MOST_WORSE_PCT
  const typed = `${market.id} ${isBuy} ${ticket.price}`
  const [agreedTo, agreeTo] = useState('')
  const isAgreed = !isFarOff || agreedTo === typed
  const canPlace = isCovered && !wouldTake && isAgreed && !halted && !desk.earlier && !desk.blocked
  return (
    <>
      <Segments
        label={t('kuru.form.side')}
        choices={[
          { id: 'buy', text: t('kuru.form.buy', market), tone: 'good' },
          { id: 'sell', text: t('kuru.form.sell', market), tone: 'bad' },
        ]}
        chosen={isBuy ? 'buy' : 'sell'}
        onChoose={(side) => form.setSide(side === 'buy')}
      />
      <NumberField
        label={t('kuru.form.price')}
        unit={market.quote}
        value={price}
        proposed={form.isProposed}
        onChange={(text) => change({ price: text })}
      />
      <NumberField
        label={t('kuru.form.size')}
        unit={market.base}
        value={size}
        onChange={(text) => change({ size: text })}
      />
      <Check checked={postOnly} onChange={(checked) => change({ postOnly: checked })}>
        {renderRichText(t('kuru.form.postOnly', rates), {
          dim: (words) => <span className="z-note">{words}</span>,
        })}
      </Check>
      {wouldTake && <Notice tone="bad">{t('kuru.form.crosses')}</Notice>}
      {isFarOff && (
        <WarningBox
          tone="bad"
          title={t('kuru.form.farOff', { pct: formatAmount(ticket.worseByPct, 0) })}
          agree={{
            text: t('kuru.form.farOff.agree'),
            checked: isAgreed,
            onChange: (checked) => agreeTo(checked ? typed : ''),
          }}
        >
          {t(isBuy ? 'kuru.form.farOff.buy' : 'kuru.form.farOff.sell', {
            best: `${figure(isBuy ? market.bestAsk : market.bestBid)} ${market.quote}`,
            price: `${figure(ticket.price)} ${market.quote}`,
          })}
        </WarningBox>
      )}
      {fault && <Notice tone="bad">{fault}</Notice>}
      {children}
      <Facts
        facts={{
          [t('kuru.form.total')]: order ? `${figure(order.total)} ${market.quote}` : '—',
          [t('kuru.form.locks')]: amountOf(order?.need, token),
          [t('kuru.form.freeOnKuru')]: amountOf(funds?.free, token),
          [t('kuru.form.inWallet')]: amountOf(funds?.wallet, token),
          ...facts,
          [t('kuru.form.fee')]: (
            <>
              {feeText(t, fee, ticket)}
              {fee !== 'none' && <small>{t('kuru.form.fee.kept')}</small>}
            </>
          ),
        }}
      />
      <p className="z-note">
        {isCovered &&
          order.deposit > 0n &&
          t('kuru.form.depositFirst', { amount: amountOf(order.deposit, token) })}{' '}
        {note}
      </p>
      {/* It doesn't stay in sight: on a phone it would stand over the fee and the deposit. */}
      <Footer>
        <DeskLines desk={desk} />
        <SideButton
          isBuy={isBuy}
          about={[market.id, desk.action.busy]}
          busy={desk.action.busy}
          missing={missingIn(t, ticket) ?? null}
          disabled={!canPlace && !desk.action.busy}
          onClick={onPlace}
        >
          {buttonText(t, market, isBuy, ticket)}
        </SideButton>
      </Footer>
    </>
  )
}

type T = ReturnType<typeof useBookT>

function feeText(t: T, fee: OrderTicketProps['fee'], { order, token }: Ticket): string {
  if (fee === 'none') return t('kuru.form.fee.none')
  if (!order) return `${FEE_BPS / 100}%`
  const amount = amountOf(order.fee, token)
  return fee === 'exact' ? amount : t('kuru.form.fee.upTo', { amount })
}

function missingIn(t: T, { order, token, fault }: Ticket): string | undefined {
  if (!order) return t(fault ? 'kuru.form.adjust' : 'kuru.form.enter')
  return order.missing ? t('kuru.form.needMore', { amount: amountOf(order.missing, token) }) : undefined
}

function buttonText(t: T, market: BookMarket, isBuy: boolean, { order }: Ticket): string {
  const { base } = market
  if (!order) return t(isBuy ? 'kuru.form.buy' : 'kuru.form.sell', market)
  const values = { base, size: formatAmount(order.size, 10), price: formatAmount(order.price, 8) }
  return t(isBuy ? 'kuru.form.placeBuy' : 'kuru.form.placeSell', values)
}
