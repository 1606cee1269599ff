/*
 * Draws a market's candles as a price line over volume bars, with the choice of range below. The
 * candles and the range both belong to the caller: a choice only goes out through onRange. The
 * choice stays on screen while there is no chart, so another range can still be picked.
 */
import { useId } from 'react'

import { Choices } from '#app/ui/Choices.tsx'
import type { Candle, CandleRange } from '#portfolio/pools/core/discoverRow.ts'
import { candleShapes } from '#swap/terminal/core/candleShapes.ts'
import { useDiscoverT } from '#swap/terminal/texts.ts'

const CHART_RANGES = (['1H', '4H', '1D', '1W'] as const).map((id) => ({ id, text: id }))

interface MarketChartProps {
  /** Absent until the first have come. */
  candles: readonly Candle[] | undefined
  range: CandleRange
  onRange: (range: CandleRange) => void
}

export function MarketChart({ candles, range, onRange }: MarketChartProps) {
  const t = useDiscoverT()
  // No candles yet means loading; candles that give no shapes, such as a single one, mean there is
  // nothing to draw.
  const shapes = candles && candleShapes(candles)
  return (
    <>
      {shapes ? (
        <CandleChart {...shapes} label={t('discover.chart.aria')} />
      ) : (
        <p className="market-chart z-note" role="status">
          {t(candles ? 'discover.chart.none' : 'discover.chart.loading')}
        </p>
      )}
      <Choices
        look="fill"
        label={t('discover.chart.range')}
        choices={CHART_RANGES}
        chosen={range}
        onChoose={onRange}
      />
    </>
  )
}

const toneOf = (rising: boolean) => (rising ? 'z-good' : 'z-bad')

/**
 * The outer `rising` colours the line and its fade, while each bar has its own.
 */
function CandleChart({
  line,
  area,
  rising,
  bars,
  label,
}: NonNullable<ReturnType<typeof candleShapes>> & { label: string }) {
  // The polygon finds its gradient by id across the whole page, so each chart needs an id of its
  // own.
  const fade = useId()
  return (
    <svg
      className={`market-chart ${toneOf(rising)}`}
      viewBox="0 0 320 100"
      preserveAspectRatio="none"
      role="img"
      aria-label={label}
    >
      <linearGradient id={fade} x2="0" y2="1">
        <stop stopColor="currentColor" stopOpacity="0.28" />
        <stop offset="1" stopColor="currentColor" stopOpacity="0" />
      </linearGradient>
      <polygon points={area} fill={`url(#${fade})`} />
      <polyline points={line} />
      {bars.map(({ rising: up, ...box }) => (
        <rect key={box.x} {...box} className={toneOf(up)} />
      ))}
    </svg>
  )
}
