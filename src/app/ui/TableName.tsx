import type { ReactNode } from 'react'

/** The first cell of a `DataTable` row: what the row is, and the way into it. */
export function TableName({
  before,
  mark,
  name,
  note,
  onClick,
}: {
  /** A button of its own: the star of a watch list. */
  before?: ReactNode
  mark?: ReactNode
  name: ReactNode
  note?: ReactNode
  onClick: () => void
}) {
  return (
    <div className="z-table__name">
      {before}
      <button type="button" onClick={onClick}>
        {mark}
        <span>
          <b>{name}</b>
          <small>{note}</small>
        </span>
      </button>
    </div>
  )
}
