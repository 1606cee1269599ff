/*
 * Shows what the whole portfolio is worth, how it changed and what the sum leaves out, with a
 * button to refresh it. The query tells whether data is loading or failed, while the figures and
 * the reasons for doubt come ready from the facts. The chosen period lives in the card, but the
 * unit of the figure is a setting, so it outlives the card. Once the figures are stale, the change
 * and its periods give way to the time they were last known.
 */
import { useCallback, useState, type ReactNode } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { SETTLEMENT_CHAINS } from '#app/settings/settlementChains.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { Change } from '#app/ui/Change.tsx'
import { Choices } from '#app/ui/Choices.tsx'
import { Ghost } from '#app/ui/Ghost.tsx'
import { Halo } from '#app/ui/Halo.tsx'
import { IconButton } from '#app/ui/IconButton.tsx'
import { LastKnown } from '#app/ui/LastKnown.tsx'
import { useCountedFigure } from '#app/ui/motion/useCountedFigure.ts'
import { Pane } from '#app/ui/Pane.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Total } from '#app/ui/Total.tsx'
import { formatAmount } from '#lib/format/amount.ts'
import { UNKNOWN } from '#lib/format/englishNumber.ts'
import { formatUsd } from '#lib/format/usd.ts'
import type { ExternalView, HomeFacts } from '#portfolio/core/homeFacts.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import type { PortfolioQuery } from '#portfolio/usePortfolio.ts'

import { useTokenT } from './texts.ts'
import { UnsearchedNotice } from './UnsearchedNotice.tsx'
import { useGapsText } from './useGapsText.ts'

/**
 * The const assertion keeps the ids as literals, so Period below becomes exactly these three and
 * can index the changes.
 */
const PERIODS = (['24h', '7d', '30d'] as const).map((id) => ({ id, text: id }))
type Period = (typeof PERIODS)[number]['id']

export function TotalCard({
  query,
  external,
  facts,
  cooling,
  onRefresh,
  leavesOut,
  children,
}: {
  /**
   * Its isPending stands for having no data yet and brings the placeholder. Its isFetching is also
   * true during a later refresh, when the old figure stays and just the button is blocked.
   */
  query: PortfolioQuery
  /**
   * Networks that could not be read; the private ones among them are named only while it is
   * unknown whether the wallet holds anything.
   */
  external: ExternalView
  facts: HomeFacts
  /** The last refresh was a moment ago. */
  cooling: boolean
  /**
   * Can't be called by a click while a fetch runs or the last one is a moment old, because the
   * button is disabled then.
   */
  onRefresh: () => void
  /** What else isn't in the total. */
  leavesOut?: ReactNode
  children?: ReactNode
}) {
  const t = useTokenT()
  const common = useCommonT()
  const [period, setPeriod] = useState<Period>('24h')
  const { data: portfolio, isFetching, isPending, isError } = query
  // An undefined staleSince means that the figures are current. The gaps are left out when nothing
  // is held, and also when the figures are stale and no network is missing.
  const { holds, isComing, total, changes, unpriced, missing, staleSince } = facts
  // The placeholder also covers the case where holdings are unknown and more is coming, so that a
  // half-known sum isn't shown. If nothing more is coming, TotalFigure takes over and can say that
  // the total is unknown.
  return (
    <Pane className="z-hero">
      <Halo size={420} behind className="z-halo--corner" />
      <div className="z-total-line">
        <div className="z-total-notes">
          {t('list.total')} {isError && <Notice tone="bad">{t('list.loadError')}</Notice>}{' '}
          {portfolio && holds !== 'no' && (staleSince === undefined || missing.length > 0) && (
            <Gaps
              portfolio={portfolio}
              unread={[...external.unread, ...(holds === 'unknown' ? external.unreadPrivate : [])]}
            />
          )}{' '}
          <UnsearchedNotice portfolio={portfolio} />{' '}
          {unpriced.length > 0 && <p className="z-note">{t('list.unpriced')}</p>} {leavesOut}
        </div>
        <IconButton
          icon="refresh"
          raised
          label={isFetching ? t('list.refreshing') : cooling ? t('list.cooling') : common('act.refresh')}
          disabled={isFetching || cooling}
          onClick={onRefresh}
        />
      </div>
      {isPending || (holds === 'unknown' && isComing) ? (
        <div className="z-total" role="status" aria-label={common('common.loading')}>
          <span>
            <Ghost width={11} />
          </span>
        </div>
      ) : (
        <TotalFigure total={total} portfolio={portfolio} stale={staleSince !== undefined} />
      )}
      <div className="z-total-line">
        {staleSince === undefined ? (
          <>
            {' '}
            <span>
              <Change percent={changes?.[period]} />
            </span>
            <Choices
              label={t('list.period')}
              look="quiet"
              choices={PERIODS}
              chosen={period}
              onChoose={setPeriod}
            />
          </>
        ) : (
          <LastKnown sinceMs={staleSince} />
        )}
      </div>
      {children}
    </Pane>
  )
}

/**
 * The figure is itself the button that switches between dollars and the settlement coin.
 */
function TotalFigure({
  total,
  portfolio,
  stale,
}: {
  stale: boolean
  /**
   * Undefined reads as unknown, whereas 0 is a real total and is formatted.
   */
  total: number | undefined
  portfolio: Portfolio | undefined
}) {
  const t = useTokenT()
  const { balanceUnit, settlementChain, update } = useSettingsStore()
  const { symbol } = SETTLEMENT_CHAINS[settlementChain]
  // Undefined until the portfolio is there, and also when it has no price for this coin.
  const price = portfolio?.settlementUsd[symbol as keyof Portfolio['settlementUsd']]
  // At a price of 2, a total of $50 reads as 25 of the coin. A missing or zero price falls back to
  // dollars, which also avoids dividing by it. The callback stays the same function until the
  // unit, price or symbol changes.
  const format = useCallback(
    (usd: number) =>
      balanceUnit === 'native' && price ? `${formatAmount(usd / price)} ${symbol}` : formatUsd(usd),
    [balanceUnit, price, symbol],
  )
  // Gets the same format as the text below, so the counted figure and the plain one are written
  // alike.
  const figure = useCountedFigure<HTMLSpanElement>('total', total, format)
  return (
    <button
      className="z-total-switch"
      type="button"
      title={t('list.unitToggle')}
      onClick={() => void update({ balanceUnit: balanceUnit === 'usd' ? 'native' : 'usd' })}
    >
      <Total figure={figure} stale={stale}>
        {total === undefined ? UNKNOWN : format(total)}
      </Total>
    </button>
  )
}

/** Networks whose money the total doesn't know. */
function Gaps({ portfolio, unread }: { portfolio: Portfolio; unread: readonly string[] }) {
  // Without gaps nothing is drawn. Otherwise the short text is visible and the names of the
  // networks are in the tooltip.
  const gaps = useGapsText(portfolio, unread)
  return (
    gaps && (
      <div title={gaps.names.join(', ')}>
        <Notice tone="wait">{gaps.text}</Notice>
      </div>
    )
  )
}
