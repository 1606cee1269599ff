import type { ReactNode } from 'react'

import { Change } from './Change.tsx'
import { Chevron } from './Chevron.tsx'
import { Spark } from './Spark.tsx'

export interface HoldingRowProps {
  mark: ReactNode
  name: ReactNode
  note: ReactNode
  value: ReactNode
  /** How much of it there is; where the value is old, since when. */
  under: ReactNode
  /** Over the last day, in percent. */
  change?: number | null
  /** The price over seven days, oldest first. */
  spark?: readonly number[] | null
  pinned?: boolean
  /** The value is old: it stays, on a dotted line. */
  stale?: boolean
  /** Several holdings under one name: whether they are in sight. */
  open?: boolean
  onClick?: (() => void) | undefined
}

/** What a person has of one coin. A wide list also shows how its price moved. Stands in `Rows`. */
export function HoldingRow({
  mark,
  name,
  note,
  value,
  under,
  change,
  spark,
  pinned,
  stale,
  open,
  onClick,
}: HoldingRowProps) {
  const moved = <Change percent={change} over="24h" />
  return (
    <button
      className={`z-row z-holding ${pinned ? 'z-pinned' : ''} ${stale ? 'z-stale' : ''}`}
      type="button"
      aria-expanded={open}
      disabled={!onClick}
      onClick={onClick}
    >
      {mark}
      <span className="z-row__a">
        <span className="z-name">
          {name} {open !== undefined && <Chevron open={open} />}
        </span>
        <span className="z-sub">{note}</span>
      </span>
      <span className="z-holding__spark">
        {spark && spark.length > 1 && (
          <>
            <Spark values={spark} />
            <span className="z-period">7d</span>
          </>
        )}
      </span>
      <span className="z-row__b">
        <span className="z-value z-money">
          <span>{value}</span>
        </span>
        <span className="z-sub z-money">
          <span>{under}</span> <span className="z-holding__near">{moved}</span>
        </span>
      </span>
      <span className="z-holding__change">{moved}</span>
    </button>
  )
}
