/*
 * Checks three promises of `DataTable`: unchanged rows aren't drawn again, rows hold their places
 * under a pointer, and Tab has one row to stop at. The first two tests share `liveTable`, which
 * feeds one mounted table with new rows.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'

import { type Column, DataTable } from './DataTable.tsx'

/**
 * `columns` is made once per table, because a new array on each `show` would make every row draw
 * again.
 */
function liveTable() {
  // Names of the rows whose cells ran. `push` returns the new length, which is never 0, so the
  // cell goes on to give the name.
  const drawn: string[] = []
  const columns: Column<{ name: string; price: number }>[] = [
    { id: 'name', title: 'Name', widthRem: 5, cell: ({ name }) => drawn.push(name) && name },
    { id: 'price', title: 'Price', widthRem: 5, cell: ({ price }) => price },
  ]
  // Starting from nothing gives a `rerender` that keeps the same table mounted between calls, and
  // with it the order it holds.
  const { rerender } = render(null)
  /** Rows as "a1 b2", made afresh as a poll would. */
  const show = (text: string, view = 'all') => {
    const rows = text.split(' ').map((row) => ({ name: row.charAt(0), price: Number(row.slice(1)) }))
    rerender(
      <DataTable label="Markets" columns={columns} rows={rows} keyOf={({ name }) => name} view={view} />,
    )
  }
  return { drawn, show }
}

/**
 * The first row group is the head, the second the body.
 */
const body = () => screen.getAllByRole('rowgroup')[1] as HTMLElement
const shown = () => [...body().children].map((row) => row.textContent).join(' ')

test('only a row that changed is drawn again', () => {
  const { drawn, show } = liveTable()
  show('a1 b2 c3')
  drawn.length = 0
  show('c3 a1 b9')
  // All three rows are new objects, and `c` and `a` moved too, but only the price of `b` differs:
  // 2 became 9.
  expect([shown(), drawn]).toEqual(['c3 a1 b9', ['b']])
})

test('under a pointer rows keep their places, until it leaves or the person chooses another view', () => {
  const { show } = liveTable()
  show('a1 b2 c3')
  fireEvent.pointerEnter(body())
  show('d8 c7 a1')
  // `a` and `c` keep their places, with `c` now at 7. `b` is gone from the new rows but stays
  // until the pointer leaves, and the new `d` goes to the end.
  expect(shown()).toBe('a1 b2 c7 d8')
  fireEvent.pointerLeave(body())
  expect(shown()).toBe('d8 c7 a1')
  fireEvent.pointerEnter(body())
  // The pointer is still over the body, so only the changed `view` can let go of the held order.
  show('c7', 'filtered')
  expect(shown()).toBe('c7')
})

test('Tab stops at one row, and arrow keys lead to the others', () => {
  const columns: Column<{ name: string }>[] = [
    {
      id: 'name',
      title: 'Name',
      widthRem: 5,
      cell: ({ name }) => (
        <>
          <button type="button">star {name}</button>
          <button type="button">{name}</button>
        </>
      ),
    },
  ]
  render(
    <DataTable
      label="Markets"
      columns={columns}
      rows={[...'abc'].map((name) => ({ name }))}
      keyOf={({ name }) => name}
      view="all"
    />,
  )
  // The key goes to whatever has the focus, so each press carries on from where the last one led.
  const press = (key: string) => {
    fireEvent.keyDown(document.activeElement as Element, { key })
    return document.activeElement?.textContent
  }
  const stops = () =>
    [...body().querySelectorAll('button')]
      .filter(({ tabIndex }) => tabIndex === 0)
      .map((one) => one.textContent)
  expect(stops()).toEqual(['star a', 'a'])
  screen.getByText('a').focus()
  // The focus keeps to the same button of each row, hence `b` and not `star b`. On the last row
  // ArrowDown stays at `c`.
  expect(['ArrowDown', 'End', 'ArrowDown', 'ArrowUp'].map(press)).toEqual(['b', 'c', 'c', 'b'])
  expect(stops()).toEqual(['star b', 'b'])
})
