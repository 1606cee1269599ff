import './positions.css'

import type { CSSProperties } from 'react'

import { placeInRange } from './placeInRange.ts'
import { useTradePartsT } from './texts.ts'

interface Point {
  /** A tick or a bin id: finite even for a full range, and even in the price's logarithm. */
  at: number
  text: string
}

export function RangeBar({
  lower,
  upper,
  now,
  inRange,
}: {
  lower: Point
  upper: Point
  /** Undefined while the price isn't known. */
  now: Point | undefined
  /** By the venue's own rule for the two edges. */
  inRange: boolean
}) {
  const t = useTradePartsT()
  const mark = now && ({ '--x': `${placeInRange(lower.at, upper.at, now.at)}%` } as CSSProperties)
  return (
    <div
      className="z-range"
      data-tone={now && !inRange ? 'bad' : undefined}
      data-lit={now !== undefined && inRange}
      style={mark}
    >
      <b>{now?.text ?? '—'}</b>
      <div>{now && <i />}</div>
      <p className="z-ends" role="img" aria-label={t('range', { lower: lower.text, upper: upper.text })}>
        <span>{lower.text}</span> <span>{upper.text}</span>
      </p>
    </div>
  )
}
