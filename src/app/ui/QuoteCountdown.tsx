/*
 * Counts down to `untilMs` with one timeout after another, and hands the share of time left to the
 * styles as `--left`.
 */
import { useEffect, useState, type CSSProperties } from 'react'

import { usePartsT } from './partTexts.ts'

const LAST_SECONDS = 5

/** What is left of a quote's life. Stands under the button; screen readers are not told each second. */
export function QuoteCountdown({ untilMs }: { untilMs: number }) {
  // The key mounts a new countdown for each deadline, so that `startMs`, the full length of
  // `--left`, is taken afresh.
  return <Countdown key={untilMs} untilMs={untilMs} />
}

function Countdown({ untilMs }: { untilMs: number }) {
  const t = usePartsT()
  const [startMs] = useState(Date.now)
  const [nowMs, setNowMs] = useState(startMs)
  const leftMs = Math.max(0, untilMs - nowMs)
  useEffect(() => {
    if (leftMs === 0) return undefined
    // With 12,400 ms left it waits 400 ms, then whole seconds. `nowMs + 1` makes the state change
    // even if the clock was set back; otherwise no further timeout would follow.
    const timer = setTimeout(() => setNowMs(Math.max(Date.now(), nowMs + 1)), leftMs % 1000 || 1000)
    return () => clearTimeout(timer)
  }, [leftMs, nowMs])
  const seconds = Math.ceil(leftMs / 1000)
  const clock = `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`
  return (
    <span
      className="z-timer"
      role="timer"
      data-tone={seconds <= LAST_SECONDS ? 'wait' : undefined}
      style={{ '--left': leftMs && leftMs / (untilMs - startMs) } as CSSProperties}
    >
      {seconds === 0
        ? t('quote.over')
        : seconds < 100
          ? t('quote.seconds', { seconds })
          : t('quote.clock', { clock })}
    </span>
  )
}
