import { memo, type MouseEvent, type ReactNode, useRef } from 'react'

import { Icon } from './Icon.tsx'
import { useArrowRows } from './useArrowRows.ts'
import { useHeldOrder } from './useHeldOrder.ts'

export interface Column<Row> {
  id: string
  title: string
  /** Fixed, so that a figure that grows moves no other. Spare room is shared out in proportion. */
  widthRem: number
  cell: (row: Row) => ReactNode
  /** Words start at the left; figures, the default, end at the right. */
  words?: boolean
  sortable?: boolean
}

export interface TableSort {
  by: string
  descending: boolean
}

/**
 * Many rows of figures. The head and the first column stay while the rest scrolls. With `columns` that keep their
 * identity, only rows whose fields changed are drawn again; under a pointer no row changes its place. For Tab all rows
 * are one stop, and arrow keys lead from one to the next.
 */
export function DataTable<Row extends object>({
  label,
  columns,
  rows,
  keyOf,
  view,
  sort,
  onSort,
  onOpen,
}: {
  label: string
  columns: readonly Column<Row>[]
  rows: readonly Row[]
  keyOf: (row: Row) => string
  /** Names what the person chose to see (tab, filter, page): when it changes, the rows change at once. */
  view: string
  /** The rows come sorted; this only marks the head. */
  sort?: TableSort | undefined
  onSort?: (columnId: string) => void
  /** A press anywhere on a row but its buttons. The keyboard's way in is the row's `TableName`. */
  onOpen?: (row: Row) => void
}) {
  const { shown, holders } = useHeldOrder(rows, keyOf, `${view} ${sort?.by} ${sort?.descending}`)
  const body = useRef<HTMLTableSectionElement>(null)
  useArrowRows(body, 'tr')
  const widthRem = columns.reduce((sum, column) => sum + column.widthRem, 0)
  const openPressed = ({ target }: MouseEvent) => {
    if (!(target instanceof Element) || target.closest('button')) return
    const row = shown[target.closest('tr')?.sectionRowIndex ?? -1]
    if (row) onOpen?.(row)
  }
  return (
    <div className="z-table" role="region" aria-label={label} tabIndex={0}>
      <table style={{ minWidth: `${widthRem}rem` }}>
        <thead>
          <tr>
            {columns.map(({ id, title, words, sortable, ...column }) => (
              <th
                key={id}
                scope="col"
                className={words ? 'is-words' : undefined}
                style={{ width: `${column.widthRem}rem` }}
                aria-sort={sort?.by === id ? (sort.descending ? 'descending' : 'ascending') : undefined}
              >
                {sortable && onSort ? (
                  <button type="button" onClick={() => onSort(id)}>
                    {sort?.by === id && <Icon name="chevron" />}
                    {title}
                  </button>
                ) : (
                  title
                )}
              </th>
            ))}
          </tr>
        </thead>
        <tbody ref={body} {...holders} onClick={openPressed}>
          {shown.map((row) => (
            <SteadyRow key={keyOf(row)} row={row} columns={columns} />
          ))}
        </tbody>
      </table>
    </div>
  )
}

function TableRow<Row extends object>({ row, columns }: { row: Row; columns: readonly Column<Row>[] }) {
  return (
    <tr>
      {columns.map(({ id, cell, words }, at) => {
        const Cell = at === 0 ? 'th' : 'td'
        return (
          <Cell key={id} scope={at === 0 ? 'row' : undefined} className={words ? 'is-words' : undefined}>
            {cell(row)}
          </Cell>
        )
      })}
    </tr>
  )
}

const SteadyRow = memo(
  TableRow,
  (a, b) => a.columns === b.columns && sameFields(a.row, b.row),
) as typeof TableRow

function sameFields(a: object, b: object): boolean {
  const fields = Object.entries(a)
  return (
    fields.length === Object.keys(b).length &&
    fields.every(([name, value]) => Object.is(value, Reflect.get(b, name)))
  )
}
