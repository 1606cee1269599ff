import './positions.css'

import type { ReactNode } from 'react'

import type { FactList } from '#app/ui/Facts.tsx'
import { Figures } from '#app/ui/Figures.tsx'
import { Row, type RowProps } from '#app/ui/Row.tsx'

export function PositionCard({
  label,
  head,
  gauge,
  figures,
  children,
  actions,
}: {
  /** Tells one card's "Close position" from the next for a screen reader. */
  label: string
  head: Pick<RowProps, 'mark' | 'name' | 'note' | 'value' | 'under' | 'stale' | 'hidden'>
  /** A `HealthGauge` or a `RangeBar`. */
  gauge?: ReactNode
  figures?: FactList
  /** A remark, or the form that an action opened. */
  children?: ReactNode
  /** `Button`s, which share the width. */
  actions?: ReactNode
}) {
  return (
    <article className="z-pane z-position" aria-label={label}>
      <Row wholeNote {...head} />
      {gauge}
      {figures && <Figures figures={figures} />}
      {children}
      {actions && <div className="z-position__actions">{actions}</div>}
    </article>
  )
}
