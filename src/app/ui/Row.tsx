import type { ReactNode } from 'react'

import { Icon } from './Icon.tsx'
import type { IconName } from './icons.ts'
import { RowMark } from './RowMark.tsx'

export interface RowProps {
  /** For a screen that comes back to this row. */
  id?: string
  /** A coin, a face or a drawing; a name of an icon gives the drawing on its tile. */
  mark?: ReactNode
  icon?: IconName
  /** The icon without its tile: for long lists of settings. */
  bare?: boolean
  name: ReactNode
  note?: ReactNode
  /** The note takes a second line instead of being cut. So it does by itself in rows that lead somewhere. */
  wholeNote?: boolean
  /** Money or a figure: never cut, the name gives way. */
  value?: ReactNode
  under?: ReactNode
  /** What a tap does, in one word; `true` shows only the arrow. */
  go?: string | true
  /** The present choice of the row, before its arrow. */
  chosen?: string
  onClick?: (() => void) | undefined
  current?: boolean
  /** The row shows and hides something under it. */
  expanded?: boolean
  pinned?: boolean
  /** The value is old: it stays, on a dotted line. Say its age in `under`. */
  stale?: boolean
  running?: boolean
  /** The person covers sums: they blur, and screen readers skip them. */
  hidden?: boolean
}

export function Row(row: RowProps) {
  const look = ['z-row', row.pinned && 'z-pinned', row.stale && 'z-stale', row.running && 'z-run'].filter(
    Boolean,
  )
  const inside = (
    <>
      <RowMark icon={row.icon} bare={row.bare} mark={row.mark} />
      <span className="z-row__a">
        <span className="z-name">{row.name}</span>
        {row.note !== undefined && (
          <span className={(row.wholeNote ?? row.go) ? 'z-note' : 'z-sub'}>{row.note}</span>
        )}
      </span>
      <RowEnd {...row} />
    </>
  )
  if (!row.onClick) return <div className={look.join(' ')}>{inside}</div>
  return (
    <button
      id={row.id}
      className={look.join(' ')}
      type="button"
      aria-current={row.current || undefined}
      aria-expanded={row.expanded}
      onClick={row.onClick}
    >
      {inside}
    </button>
  )
}

function RowEnd({ value, under, go, chosen, hidden }: RowProps) {
  if (go !== undefined || chosen !== undefined) {
    const text = chosen ?? (go === true ? '' : go)
    return (
      <span className={`z-go ${text ? '' : 'z-go--bare'} ${chosen === undefined ? '' : 'z-go--quiet'}`}>
        {text}
        <Icon name="go" small />
      </span>
    )
  }
  if (value === undefined && under === undefined) return <span />
  return (
    <span className={`z-row__b ${hidden ? 'z-hidden' : ''}`} aria-hidden={hidden || undefined}>
      <span className="z-value z-money">
        <span>{value}</span>
      </span>
      {under !== undefined && <span className="z-sub z-money">{under}</span>}
    </span>
  )
}
