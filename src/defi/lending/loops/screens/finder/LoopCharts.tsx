/*
 * Shows one chart at a time for the chosen loop, behind tabs that depend on its kind. Each chart
 * is a plain function that turns the same props into series, guide lines and axis formats; the
 * component picks one by the open tab and adds the label and height. Figures come from the entry
 * as the detail view has recalculated it, so the charts follow its sliders. The only state is the
 * open tab.
 */
import { useState } from 'react'

import { Pane } from '#app/ui/Pane.tsx'
import { Tabs } from '#app/ui/Tabs.tsx'
import { LoopChart, type LoopChartProps } from '#app/ui/trade/LoopChart.tsx'
import { compactText, pctText } from '#defi/lending/loops/core/figureTexts.ts'
import { isLeveraged, LOOP_FEE_BPS } from '#defi/lending/loops/core/loopKinds.ts'
import type { LoopHistoryPoint } from '#defi/lending/loops/core/LoopMarket.ts'
import type { BoardEntry } from '#defi/lending/loops/core/model/buildLoopBoard.ts'
import { growthSeries, healthDropCurve, netAprCurve } from '#defi/lending/loops/core/model/projections.ts'
import { loopT as t, useLoopT } from '#defi/lending/loops/texts.ts'
import { pageLanguage } from '#lib/format/time.ts'

interface Props {
  entry: BoardEntry
  horizonDays: number
  history: readonly LoopHistoryPoint[]
}

/**
 * These functions are not components and call no hooks, which is why they take their texts from
 * `loopT`. The label is left out because `LoopCharts` supplies it from the tab's id.
 */
type Chart = (props: Props) => Omit<LoopChartProps, 'label'>

const wholePct = (value: number) => pctText(value, 0)

const lev: Chart = ({
  entry: {
    kind,
    pick: { market, quote },
  },
  horizonDays,
}) => ({
  series: [
    {
      key: 'net',
      label: t('chart.netApr'),
      color: 'good',
      fill: true,
      points: netAprCurve(market, quote.equity, { zelvarFeeBps: LOOP_FEE_BPS[kind], horizonDays }),
    },
  ],
  markers: [{ x: quote.leverage, label: `${quote.leverage.toFixed(2)}×` }],
  hlines: [{ y: market.collateral.yieldApr, label: t('chart.holdLine'), color: 'dim' }],
  includeY: [0],
  fmtX: (x) => `${x.toFixed(1)}×`,
  fmtY: wholePct,
})

const growth: Chart = ({
  entry: {
    kind,
    pick: { market, quote },
  },
  horizonDays,
}) => {
  // A horizon below 30 days is drawn as 30; a longer one, such as 180, is used as it is.
  const { loop, hold } = growthSeries(quote, market, Math.max(horizonDays, 30), 60)
  return {
    series: [
      { key: 'loop', label: t(`kind.${kind}`), color: 'accent', fill: true, points: loop },
      {
        key: 'hold',
        label: t('chart.hold', { sym: market.collateral.symbol }),
        color: 'dim',
        dashed: true,
        points: hold,
      },
    ],
    fmtX: (x) => t('days', { n: Math.round(x) }),
    fmtY: compactText,
  }
}

/**
 * A borrow-back has health figures of its own, so it replaces the loop's quote here. The line at 1
 * marks liquidation, and the axis starts at 0 to keep that distance readable.
 */
const safety: Chart = ({ entry: { borrowBack, pick } }) => ({
  series: [
    {
      key: 'health',
      label: t('safety.hf'),
      color: 'wait',
      points: healthDropCurve(borrowBack ?? pick.quote, 0.5, 60),
    },
  ],
  hlines: [{ y: 1, label: t('chart.liq') }],
  yMin: 0,
  // The curve's x is a positive drop, so the minus sign is added in the text; 0 is left without
  // one.
  fmtX: (x) => (x > 0 ? `-${wholePct(x)}` : wholePct(0)),
  fmtY: (y) => y.toFixed(1),
})

const rates: Chart = ({
  entry: {
    pick: { market },
  },
  history,
}) => {
  // Pairs each history point's time with one figure read from it, so the three series share the
  // same x values.
  const over = (rateOf: (point: LoopHistoryPoint) => number) =>
    history.map((point) => ({ x: point.t, y: rateOf(point) }))
  return {
    series: [
      {
        key: 'yield',
        label: t('chart.stakeApr', { sym: market.collateral.symbol }),
        color: 'good',
        points: over((point) => point.yieldApr),
      },
      {
        key: 'borrow',
        label: t('chart.borrowApr', { sym: market.debt.symbol }),
        color: 'bad',
        points: over((point) => point.borrowApr),
      },
      {
        key: 'rewards',
        label: t('bd.incentives'),
        color: 'gold',
        dashed: true,
        points: over((point) => point.incentiveApr + point.debtIncentiveApr),
      },
    ],
    includeY: [0],
    // The time goes to `Date` unchanged, so the history has to be in milliseconds.
    fmtX: (x) =>
      new Date(x).toLocaleDateString(pageLanguage(), {
        month: 'short',
        day: 'numeric',
      }),
    fmtY: wholePct,
  }
}

/**
 * The order of the keys is the order of the tabs. Each key also needs a `chart.` text, which
 * serves as both tab and chart label.
 */
const CHARTS = { lev, growth, safety, rates }
type ChartId = keyof typeof CHARTS

export function LoopCharts(props: Props) {
  const say = useLoopT()
  const { kind, pick } = props.entry
  // Read only on mount. Both starting tabs are on offer for their kind: `lev` exists just for
  // leveraged kinds, `growth` for all.
  const [open, setOpen] = useState<ChartId>(isLeveraged(kind) ? 'lev' : 'growth')
  // A stack has no debt and so no safety tab. The rates tab stays even with fewer than two history
  // points, when a note takes the chart's place.
  const has = { lev: isLeveraged(kind), growth: true, safety: kind !== 'stack', rates: true }
  const tabs = (Object.keys(CHARTS) as ChartId[])
    .filter((id) => has[id])
    .map((id) => ({ id, text: say(`chart.${id}`) }))
  return (
    <Tabs label={say('chart.title')} tabs={tabs} open={open} onOpen={setOpen}>
      <Pane>
        {open === 'rates' && props.history.length < 2 ? (
          <p className="z-note">{say('chart.noHistory')}</p>
        ) : (
          <LoopChart key={open} label={say(`chart.${open}`)} height={280} {...CHARTS[open](props)} />
        )}
        {open === 'safety' && (
          <p className="z-note">
            {say(pick.market.oracle === 'exchange-rate' ? 'chart.safetyEx' : 'chart.safetyMkt')}
          </p>
        )}
      </Pane>
    </Tabs>
  )
}
