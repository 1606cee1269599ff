/*
 * Draws the parts of a figure and their given total as bars on one scale, where length shows size
 * and colour shows sign.
 */
import './curves.css'

import type { CSSProperties } from 'react'

interface Bar {
  label: string
  value: number
}

export function AprBars({
  bars,
  total,
  format,
}: {
  bars: readonly Bar[]
  total: Bar
  format: (value: number) => string
}) {
  const rows = [...bars, total]
  // Parts 4 and -1 with total 3 give lengths of 100%, 25% and 75%. The tiny minimum avoids
  // dividing by zero when every value is 0.
  const scale = Math.max(1e-9, ...rows.map(({ value }) => Math.abs(value)))
  return (
    <dl className="z-parts">
      {rows.map((row) => (
        <div
          key={row.label}
          data-color={row === total ? 'accent' : row.value < 0 ? 'bad' : 'good'}
          style={{ '--length': `${Math.max(1.5, (Math.abs(row.value) / scale) * 100)}%` } as CSSProperties}
        >
          <dt>{row.label}</dt>
          <dd>{format(row.value)}</dd>
        </div>
      ))}
    </dl>
  )
}
