/*
 * Shows a loan's health as text and as a gauge, which is filled through two CSS variables: the
 * present value and the one to come. When a changed value is given, the tone and what assistive
 * technology reads follow it, while the present one stays visible for comparison. An unreadable
 * health takes a separate branch without a meter, so no number is claimed.
 */
import './positions.css'

import type { CSSProperties } from 'react'

import { BeforeAfter } from '#app/ui/BeforeAfter.tsx'

import { useTradePartsT } from './texts.ts'

export interface Health {
  /** "2.14", "∞". */
  text: string
  /**
   * May lie outside 0 to 100 or be infinite; it is clamped wherever it is used.
   */
  percent: number
  tone?: 'good' | 'wait' | 'bad' | undefined
}

/**
 * NaN becomes 0, because `Math.max` would pass it on; 130 and Infinity become 100, and -5 becomes
 * 0.
 */
const within = (percent: number) => Math.min(100, Math.max(0, percent || 0))

/** How far a loan is from liquidation. With `after`, dots show what the typed amount would change. */
export function HealthGauge({
  label,
  health,
  after,
  ends,
}: {
  label: string
  /** Undefined when it could not be read: neither full nor empty. */
  health: Health | undefined
  after?: Health | undefined
  ends?: readonly [left: string, right: string]
}) {
  const t = useTradePartsT()
  if (!health) {
    return (
      <div className="z-health">
        <p className="z-health__head">
          {label}{' '}
          <b role="img" aria-label={t('unknown')}>
            —
          </b>
        </p>
        <div className="z-gauge z-gauge--unknown" />
        <Ends ends={ends} />
      </div>
    )
  }
  // Without `after` both variables are equal, so the gauge shows no change.
  const coming = after ?? health
  const fill = { '--at': `${within(health.percent)}%`, '--to': `${within(coming.percent)}%` } as CSSProperties
  return (
    <div className="z-health" data-tone={coming.tone}>
      <p className="z-health__head">
        {label}{' '}
        {after ? (
          <BeforeAfter before={health.text} after={after.text} tone={after.tone} />
        ) : (
          <b>{health.text}</b>
        )}
      </p>
      <div
        className="z-gauge"
        role="meter"
        aria-label={label}
        aria-valuenow={within(coming.percent)}
        aria-valuetext={coming.text}
        style={fill}
      />
      <Ends ends={ends} />
    </div>
  )
}

function Ends({ ends }: { ends: readonly [string, string] | undefined }) {
  return (
    ends && (
      <p className="z-ends">
        <span>{ends[0]}</span> <span>{ends[1]}</span>
      </p>
    )
  )
}
