/*
 * Checks the trade parts through what a person sees and presses: the order book under live
 * updates, the range bar's arithmetic, the health gauge, the amount field and the risk gate. The
 * order book tests share `liveBook`, which feeds new levels into one mounted tree, and the helpers
 * after it, which read the buy side back as text in the same "price:size" form.
 */
import { act, fireEvent, render, screen, within } from '@testing-library/react'
import { expect, onTestFinished, test, vi } from 'vitest'

import { ActionField } from './ActionField.tsx'
import { HealthGauge } from './HealthGauge.tsx'
import { type BookLevel, OrderBook } from './OrderBook.tsx'
import { placeInRange } from './placeInRange.ts'
import { RiskGate } from './RiskGate.tsx'

function liveBook() {
  // Mounted once and redrawn from then on, so the book keeps its state between calls to the
  // returned function.
  const { rerender } = render(null)
  /** Bids as "9:5 8:1", with all props made afresh as a screen would. */
  return (text: string, base = 'MON') => {
    const bids = text.split(' ').map((level) => level.split(':').map(Number) as unknown as BookLevel)
    rerender(
      <OrderBook
        label="Book"
        base={base}
        quote="USDC"
        book={{ asks: [], bids }}
        middle=""
        empty=""
        priceText={(price) => `${price}`}
        sizeText={(size) => `${size}`}
        onPick={() => undefined}
      />,
    )
  }
}
const side = () => screen.getByRole('list', { name: 'Buy orders' })
const levels = () => within(side()).getAllByRole('button')
const shown = () =>
  levels()
    .map((level) => level.textContent.replace(' ', ':'))
    .join(' ')

test('a new best price and a new largest size redraw no other level', () => {
  // React keeps an element's props on its node, and replaces them whenever it draws the element.
  const drawings = () =>
    levels().map((level) => Object.entries(level).find(([key]) => key.startsWith('__reactProps'))?.[1])
  const show = liveBook()
  show('8:1 7:2 6:3')
  const before = drawings()
  show('9:500 8:1 7:4 6:3')
  // Compared by identity: 9 is new and 7 has another size, while 8 and 6 keep their old props
  // although the largest size rose from 3 to 500.
  expect(drawings().map((drawing) => before.includes(drawing))).toEqual([false, true, false, true])
})

test('under a finger prices stay and sizes change, until its tap has landed or the market is another', () => {
  vi.useFakeTimers()
  // Registered at once, so real timers come back even when an expectation fails.
  onTestFinished(() => void vi.useRealTimers())
  const show = liveBook()
  show('8:1 7:2')
  fireEvent.pointerEnter(side())
  show('9:5 7:3')
  fireEvent.pointerLeave(side(), { pointerType: 'touch' })
  // The new price 9 is held back, 8 has left the data and stays with size 0, and 7 already shows
  // its new size.
  expect(shown()).toBe('8:0 7:3')
  act(() => void vi.runAllTimers())
  expect(shown()).toBe('9:5 7:3')
  fireEvent.pointerEnter(side())
  // The pointer is on the list again, yet another `base` shows its prices without a wait.
  show('3000:1', 'ETH')
  expect(shown()).toBe('3000:1')
})

// With a width of 400, price 0 gives 20 + 60 * 100 / 400 = 35, and 301 gives 80 + 3 + 17 / 401,
// about 83. With a width of 0, 8 gives 80 + 3 + 17 = 100.
test.each([
  ['at the lower edge', -100, 300, -100, 20],
  ['a quarter in', -100, 300, 0, 35],
  ['one tick above, visibly outside', -100, 300, 301, 83],
  ['far below, still on the bar', -100, 300, -887_272, 0],
  ['in a range of one bin', 7, 7, 7, 50],
  ['above a range of one bin', 7, 7, 8, 100],
])('a price %s', (_name, lower, upper, now, percent) => {
  // Zero digits allow a difference below 0.5, so the far price may stop just short of 0.
  expect(placeInRange(lower, upper, now)).toBeCloseTo(percent, 0)
})

test('health that could not be read has no meter, whatever is typed', () => {
  render(<HealthGauge label="Health" health={undefined} after={{ text: '∞', percent: 100 }} />)
  expect([screen.queryByRole('meter'), screen.queryByText('∞')]).toEqual([null, null])
})

// Each count covers one Enter and one click together, so 2 means that both ways acted once. The
// state is spread last and overrides the default `ready`.
test.each([
  ['acts', { value: '5' }, 2],
  ['waits while it runs', { value: '5', busy: true }, 0],
  ['refuses what is no number', { value: '1.2.3' }, 0],
  ['refuses what is not ready', { value: '5', ready: false }, 0],
])('a field with its verb %s, by Enter and by its button alike', (_name, state, times) => {
  const onAct = vi.fn<() => void>()
  render(
    <ActionField label="Amount" verb="Borrow" ready onChange={() => undefined} onAct={onAct} {...state} />,
  )
  fireEvent.keyDown(screen.getByRole('textbox'), { key: 'Enter' })
  fireEvent.click(screen.getByRole('button', { name: 'Borrow' }))
  expect(onAct).toHaveBeenCalledTimes(times)
})

test('the risk gate opens only after the tick', () => {
  const onAccept = vi.fn<() => void>()
  render(
    <RiskGate
      title="Risks"
      risks={[]}
      agreement="I know"
      accept="Open"
      onAccept={onAccept}
      onClose={() => undefined}
    />,
  )
  fireEvent.click(screen.getByText('Open'))
  expect(onAccept).not.toHaveBeenCalled()
  fireEvent.click(screen.getByRole('checkbox'))
  fireEvent.click(screen.getByText('Open'))
  // Counts the whole test, so the click before the tick must not have been kept for later.
  expect(onAccept).toHaveBeenCalledOnce()
})
