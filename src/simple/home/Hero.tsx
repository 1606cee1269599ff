import { useLayoutEffect, useRef } from 'react'

import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { Ghost } from '#app/ui/Ghost.tsx'
import { Halo } from '#app/ui/Halo.tsx'
import { Icon } from '#app/ui/Icon.tsx'
import { LastKnown } from '#app/ui/LastKnown.tsx'
import { Money } from '#app/ui/Money.tsx'
import { pulseOrb } from '#app/ui/motion/pulseOrb.ts'
import { useCountedFigure } from '#app/ui/motion/useCountedFigure.ts'
import { Total } from '#app/ui/Total.tsx'
import { formatUsd } from '#lib/format/usd.ts'

import { useSimpleT } from '#simple/texts.ts'
import type { useHiddenAmounts } from './useHiddenAmounts.ts'

const MASK = '░▒▓░▒▓▒░'

export function Hero({
  total,
  isComing,
  change,
  cooling,
  staleSince,
  amounts: { hidden, turning, toggle },
}: {
  total: number | undefined
  /** First answers are still on their way: what isn't known yet may be in a moment. */
  isComing: boolean
  /** Over the last day, in percent. */
  change: number | null
  cooling: boolean
  /** The total is only the last known one, from this time. */
  staleSince?: number | undefined
  amounts: ReturnType<typeof useHiddenAmounts>
}) {
  const t = useSimpleT()
  const loading = isComing && total === undefined
  const figure = useCountedFigure<HTMLSpanElement>('total', total, formatUsd, hidden || turning)
  const moon = useMoonThatSwells(total)
  useLayoutEffect(() => {
    figure.current?.classList.toggle('sm-ghost', hidden)
  }, [figure, hidden])
  return (
    <section className="z-over-halo simple-hero">
      <div ref={moon} className="simple-moon">
        <Halo size={300} behind className="z-halo--corner" />
      </div>
      {loading && !hidden ? (
        <div className="z-total" role="status" aria-label={t('loading')}>
          <span>
            <Ghost width={11} />
          </span>
        </div>
      ) : (
        <Total figure={figure} stale={staleSince !== undefined && !hidden}>
          {hidden ? MASK : formatUsd(total)}
        </Total>
      )}
      <div className="z-total-line">
        {staleSince === undefined ? (
          <ChangeLine isComing={isComing} change={change} cooling={cooling} hidden={hidden} />
        ) : (
          <LastKnown sinceMs={staleSince} />
        )}
        {!loading && (
          <button
            className="simple-hide"
            type="button"
            aria-pressed={hidden}
            onClick={() => void toggle(figure, formatUsd(total))}
          >
            <Icon name={hidden ? 'eyeOff' : 'eye'} small />
            {hidden ? t('home.show') : t('home.hide')}
          </button>
        )}
      </div>
    </section>
  )
}

function ChangeLine({
  isComing,
  change,
  cooling,
  hidden,
}: {
  isComing: boolean
  change: number | null
  cooling: boolean
  hidden: boolean
}) {
  const t = useSimpleT()
  if (change === null && isComing)
    return (
      <p>
        <Ghost width={6} />
      </p>
    )
  if (change === null) return <p>{cooling ? t('home.refreshing') : t('home.tagline')}</p>
  const pct = Math.abs(change).toFixed(2)
  // A change that rounds to zero gets neither arrow nor color.
  const still = pct === '0.00'
  const text = t('home.changeToday', { arrow: still ? '' : change < 0 ? '▼' : '▲', pct })
  return (
    <p className={hidden ? 'z-hidden' : undefined} aria-hidden={hidden || undefined}>
      <Money {...(!still && { tone: change < 0 ? 'bad' : 'good' })}>
        {renderRichText(text, { dim: (words) => <span className="simple-dim">{words}</span> })}
      </Money>
    </p>
  )
}

/** When money arrives, the moon swells once. */
function useMoonThatSwells(total: number | undefined) {
  const moon = useRef<HTMLDivElement>(null)
  const before = useRef<number>(undefined)
  useLayoutEffect(() => {
    if (total === undefined) return
    if (before.current !== undefined && total > before.current + 0.005) pulseOrb(moon.current)
    before.current = total
  }, [total])
  return moon
}
