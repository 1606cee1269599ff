import type { ReactNode } from 'react'

import { Change } from '#app/ui/Change.tsx'
import { Choices } from '#app/ui/Choices.tsx'
import { type FactList, Facts } from '#app/ui/Facts.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { Money } from '#app/ui/Money.tsx'
import { NumberField } from '#app/ui/NumberField.tsx'
import { Segments } from '#app/ui/Segments.tsx'
import { Slider } from '#app/ui/Slider.tsx'
import { SideButton } from '#app/ui/trade/SideButton.tsx'
import { numToPlain } from '#lib/amounts/scaleDecimal.ts'
import { formatUsd } from '#lib/format/usd.ts'
import { centsText } from '#trading/perps/core/perpMaths.ts'
import type { Ticket } from '#trading/perps/core/ticket.ts'
import { usePerpsT } from '#trading/perps/texts.ts'

import { aboutText, priceText, sizeText } from './figures.ts'
import type { TicketFormState } from './useTicketForm.ts'

const SHARES = [25, 50, 100].map((id) => ({ id, text: `${id}%` }))

export function PerpsTicket({
  market,
  state: { form, change },
  ticket,
  hasLimitOrders = false,
  worstFill,
  facts,
  children,
  obstacle,
  disabled,
  working,
  note,
  news,
  onPlace,
}: {
  market: { symbol: string; className: string; change: number | undefined; stats: string | undefined }
  state: TicketFormState
  ticket: Ticket
  hasLimitOrders?: boolean
  /** The limit of a market order; 0 without a price. */
  worstFill: number
  /** The venue's own, after those that every ticket has. */
  facts: FactList
  children?: ReactNode
  /** What has to happen before any order can: it stands on the button. */
  obstacle: string | undefined
  disabled: boolean
  working: string | undefined
  note: string
  /** `DeskNews`, in sight with the button. */
  news: ReactNode
  onPlace: () => void
}) {
  const t = usePerpsT()
  const { symbol } = market
  const { isLong, leverage: lev, maxLeverage, faults, backing, liquidation } = ticket
  const stopFault = backing === 'own' ? 'sl.between' : isLong ? 'sl.long' : 'sl.short'
  const isNever = liquidation === 0 && ticket.price > 0 && Number(ticket.size) > 0
  const liquidationText =
    liquidation === undefined ? t('liq.whole') : isNever ? t('liq.none') : aboutText(liquidation)
  const free = formatUsd(ticket.freeUsd === undefined ? undefined : Number(centsText(ticket.freeUsd)))
  return (
    <>
      <div>
        <div className="z-perps__head">
          <h2 className="z-head">
            {symbol} <span className="z-note">{market.className}</span>
          </h2>
          <p>
            <b className="z-head z-money">{priceText(ticket.price)}</b>{' '}
            <Change percent={market.change} decimals={2} />
          </p>
        </div>
        {market.stats && <p className="z-note">{market.stats}</p>}
      </div>
      <div className="z-pair">
        <Segments
          label={t('side')}
          choices={[
            { id: 'long', text: t('long'), tone: 'good' },
            { id: 'short', text: t('short'), tone: 'bad' },
          ]}
          chosen={isLong ? 'long' : 'short'}
          onChoose={(side) => change({ isLong: side === 'long' })}
        />
        {hasLimitOrders && (
          <Segments
            label={t('kind')}
            choices={(['market', 'limit'] as const).map((id) => ({ id, text: t(`kind.${id}`) }))}
            chosen={form.kind}
            onChoose={(kind) => change({ kind })}
          />
        )}
      </div>
      {form.kind === 'limit' && (
        <NumberField
          label={t('limitLabel')}
          unit="USD"
          placeholder={ticket.price > 0 ? numToPlain(ticket.price) : t('pricePh')}
          value={form.limitPrice}
          onChange={(limitPrice) => change({ limitPrice })}
          error={faults.limitPrice ? t('limitFar') : undefined}
        />
      )}
      <NumberField
        label={t('margin')}
        unit="USDC"
        placeholder="0.00"
        value={form.margin}
        onChange={(margin) => change({ margin })}
        note={t('marginLabel', { free })}
        error={
          (faults.notFree && !obstacle ? t('needMore', { amount: free }) : undefined) ??
          (faults.tooSmall ? t('minPosition', { min: ticket.minNotionalUsd }) : undefined)
        }
      />
      <Choices
        label={t('share')}
        look="fill"
        choices={SHARES}
        chosen={undefined}
        onChoose={(percent) => change({ margin: centsText(ticket.freeUsd ?? 0, percent) })}
      />
      <Slider
        label={t('levOf', { lev, max: maxLeverage })}
        value={lev}
        least={1}
        most={maxLeverage}
        onChange={(leverage) => change({ leverage })}
      />
      <div className="z-pair z-perps__exits">
        <NumberField
          label={t('tpLabel')}
          unit="USD"
          placeholder={t('pricePh')}
          value={form.takeProfit}
          onChange={(takeProfit) => change({ takeProfit })}
          error={faults.takeProfit ? t(isLong ? 'tp.long' : 'tp.short') : undefined}
        />
        <NumberField
          label={t('slLabel')}
          unit="USD"
          placeholder={t('pricePh')}
          value={form.stopLoss}
          onChange={(stopLoss) => change({ stopLoss })}
          note={ticket.isStopLate ? t('sl.late') : undefined}
          error={faults.stopLoss ? t(stopFault) : undefined}
        />
      </div>
      <Facts
        facts={{
          [t('row.position')]: `${sizeText(Number(ticket.size))} ${symbol} · ${formatUsd(ticket.notional)}`,
          [t('row.worstFill')]: form.kind === 'market' && priceText(worstFill),
          [t('row.liqAbout')]: <Money tone="wait">{liquidationText}</Money>,
          ...facts,
        }}
      />
      {children}
      <p className="z-note">{note}</p>
      <Footer stays>
        {news}
        <SideButton
          isBuy={isLong}
          about={[symbol, disabled]}
          missing={obstacle ?? null}
          disabled={disabled || !ticket.isReady}
          onClick={onPlace}
        >
          {working ?? t(isLong ? 'btn.long' : 'btn.short', { symbol, lev })}
        </SideButton>
      </Footer>
    </>
  )
}
