/*
 * Checks the arithmetic behind a perps ticket: cut sizes and dollars, profit, liquidation on
 * isolated and cross margin, prefilled forms, and whether a ticket is ready. The later tables lay
 * a few changed fields over `firstForm` and `TERMS`, so a case differs from the base ticket only
 * in what it names. That base is a long with $20 at 10×, which is 2 units at $100.
 */
import { expect, test } from 'vitest'

import {
  backingOf,
  centsText,
  estimateLiquidation,
  fmtSz,
  type PerpPosition,
  positionAt,
} from './perpMaths.ts'
import { type TicketForm, type TicketTerms, firstForm, firstTab, ticketOf } from './ticket.ts'

type Held = Parameters<typeof backingOf>[1][number]

// 0.29 × 100 is 28.999999999999996 as a float, so a bare floor would lose a step; 0.987 is really
// cut, from 98.7 to 98.
test.each([
  [0.987, 2, '0.98'],
  [0.29, 2, '0.29'],
  [2, 4, '2'],
  [1200.7, 0, '1200'],
  [NaN, 2, '0'],
])('a size of %s with %s decimals is %s', (size, decimals, text) => {
  expect(fmtSz(size, decimals)).toBe(text)
})

// The percentage is taken in whole cents: 25% of 1007 is 251.75, cut to 251. Empty and negative
// input count as nothing.
test.each<[string | number, number, string]>([
  [49.999, 100, '49.99'],
  ['5.029', 100, '5.02'],
  [1.15, 100, '1.15'],
  [10.07, 25, '2.51'],
  [1e-7, 100, '0.00'],
  ['', 100, '0.00'],
  [-3, 50, '0.00'],
])('%s dollars at %s percent are cut to %s', (usd, percent, text) => {
  expect(centsText(usd, percent)).toBe(text)
})

test('what a position has won is that of the price beside it', () => {
  // The stale `pnl` of 21.9 must be replaced. For the short it is (104 − 100) × −2 = −8, and the
  // return is −8 × 5 / (100 × 2) = −0.2.
  const position = { isLong: false, size: 2, entry: 100, leverage: 5, pnl: 21.9 } as PerpPosition
  expect(positionAt(position, 104)).toMatchObject({ pnl: -8, notional: 208, roe: -0.2 })
  expect(positionAt({ ...position, isLong: true }, 104)).toMatchObject({ pnl: 8, roe: 0.2 })
  expect(positionAt(position, 0), 'no price yet').toBe(position)
})

/** One unit at $100, on a market of up to 50×. */
function open({
  size = 1,
  margin = 0,
  ...changes
}: { size?: number; margin?: number } & Partial<Held>): Held {
  // The cast leaves out the fields that `backingOf` doesn't read.
  const position = { isLong: true, size, margin, notional: size * 100 } as PerpPosition
  return { position, isolated: false, maxLeverage: 50, isHere: false, ...changes }
}

// At up to 50× the maintenance share is 1 / 100. The long at 10× ends at 100 − 100 × (0.1 − 0.01)
// / 0.99 = 90.909; the short divides by 1.01 instead.
test('liquidation lies where the margin has shrunk to its maintenance level', () => {
  expect(estimateLiquidation(100, true, 10, 50)).toBeCloseTo(90.909, 3)
  expect(estimateLiquidation(100, false, 10, 50)).toBeCloseTo(108.911, 3)
  expect(estimateLiquidation(100, true, 1, 50)).toBeCloseTo(0)
})

test('a proposal fills the ticket in, within bounds', () => {
  expect(firstForm({ side: 'SHORT', amount: '$20', leverage: '100' })).toMatchObject({
    isLong: false,
    margin: '20',
    leverage: 50,
  })
  // A leverage that can't be read leaves the margin empty, and `&&` then yields that '' in place
  // of the leverage.
  const filled = (leverage?: string) => {
    const form = firstForm({ amount: '20', leverage })
    return form.margin && form.leverage
  }
  expect([undefined, '1x', '10 X'].map(filled)).toEqual([3, 1, 10])
  expect(['0', 'max', 'five', '-5', '2.5'].map(filled), 'a leverage that nobody can read').toEqual(
    Array(5).fill(''),
  )
  expect([firstTab({ side: 'Close' }), firstForm({ side: 'Close' }).isLong]).toEqual(['positions', true])
})

/**
 * `freeUsd` equals the margin of the base ticket, so one cent more is already too much.
 */
const TERMS: TicketTerms = {
  price: 100,
  maxLeverage: 50,
  sizeDecimals: 2,
  freeUsd: 20,
  backing: 'own',
  minNotionalUsd: 10,
}

/** 2 units at $100 with $20 of margin, on an account of $100. */
test.each<[string, Partial<TicketForm>, Held[], string | undefined, isStopLate?: boolean]>([
  ['a long', {}, [], '50.51', true],
  ['a short', { isLong: false, stopLoss: '190' }, [], '148.51', true],
  ['a long that adds to 1 that is open', {}, [open({ isHere: true })], '67.34', true],
  [
    'a short that closes half of 4',
    { isLong: false, stopLoss: '190' },
    [open({ isHere: true, size: 4 })],
    '50.51',
  ],
  ['a short that closes 2', { isLong: false, stopLoss: '190' }, [open({ isHere: true, size: 2 })], '0.00'],
  ['a long beside a position that needs $10', {}, [open({ size: 10 })], '55.56', true],
  ['a long beside an isolated one of $20', {}, [open({ isolated: true, margin: 20 })], '60.61', true],
  ['a long beside one whose market nobody knows', {}, [open({ maxLeverage: undefined })], undefined],
])(
  'on cross margin %s ends with the whole account, and no stop-loss is refused',
  (_, form, held, expected, isStopLate = false) => {
    // The default stop of 10 lies below every liquidation price expected of a long, so it is late,
    // yet the ticket stays ready. For the plain long that price is (2 × 100 − 100) / (2 − 0.02) =
    // 50.51. Adding to an open unit first takes its $100 notional off the backing, which gives 200
    // / 2.97 = 67.34.
    const typed = { ...firstForm({ amount: '20', leverage: '10' }), stopLoss: '10', ...form }
    const ticket = ticketOf(typed, { ...TERMS, backing: backingOf(100, held) })
    expect(ticket).toMatchObject({ isReady: true, isStopLate })
    expect(ticket.liquidation?.toFixed(2)).toBe(expected)
  },
)

// With the $20 margin counted in, (200 − 20) / 1.98 is 90.91, the same as for an isolated
// position.
test('an empty account is reckoned as if the margin were deposited', () => {
  const typed = firstForm({ amount: '20', leverage: '10' })
  const empty = ticketOf(typed, { ...TERMS, freeUsd: 0, backing: { usd: 0, size: 0 } })
  expect(empty.liquidation).toBeCloseTo(ticketOf(typed, TERMS).liquidation ?? 0, 6)
})

// Exits are held against the entry and the liquidation price, 90.91 for the long and 108.91 for
// the short. With a limit of 80 they are judged around 80, so a take-profit of 85 passes though
// the market is at 100. A margin of $1 at 5× makes $5, under the $10 minimum.
test.each<[string, Partial<TicketForm>, Partial<TicketTerms>, boolean]>([
  ['all that is free, with both exits', { takeProfit: '101', stopLoss: '95' }, {}, true],
  ['a stop beyond liquidation', { stopLoss: '90' }, {}, false],
  ['a stop that is no number', { stopLoss: '95..5' }, {}, false],
  ['a stop above a long', { stopLoss: '101' }, {}, false],
  ['a take-profit below a long', { takeProfit: '99' }, {}, false],
  ['a short with both exits', { isLong: false, takeProfit: '99', stopLoss: '108' }, {}, true],
  ['a short’s stop beyond liquidation', { isLong: false, stopLoss: '109' }, {}, false],
  [
    'exits around a limit price',
    { kind: 'limit', limitPrice: '80', takeProfit: '85', stopLoss: '75' },
    {},
    true,
  ],
  ['a limit price that trades at once', { isLong: false, kind: 'limit', limitPrice: '96' }, {}, true],
  ['a short’s slipped limit price', { isLong: false, kind: 'limit', limitPrice: '10' }, {}, false],
  ['a long’s slipped limit price', { kind: 'limit', limitPrice: '1000' }, {}, false],
  ['a limit order without a price', { kind: 'limit' }, {}, false],
  ['too little, at the market’s own leverage', { margin: '1' }, { maxLeverage: 5 }, false],
  ['less than one lot', {}, { price: 96_000, sizeDecimals: 0 }, false],
  ['a cent more than is free', { margin: '20.01' }, {}, false],
  ['an unknown balance', {}, { freeUsd: undefined }, false],
  ['an unknown price', { kind: 'limit', limitPrice: '80' }, { price: 0 }, false],
])('%s', (_, form, terms, isReady) => {
  const ticket = ticketOf({ ...firstForm({ amount: '20', leverage: '10' }), ...form }, { ...TERMS, ...terms })
  expect(ticket.isReady).toBe(isReady)
})

// The $200 are divided by the highest price at hand, so a short never comes out larger than
// intended: 200 / 100 = 2 with a limit of 96, and 200 / 125 = 1.6. A price of 10 alone would have
// given 20 units.
test.each<[string, Partial<TicketForm>, Partial<TicketTerms>, string]>([
  ['by the market’s price, when its limit is lower', { kind: 'limit', limitPrice: '96' }, {}, '2'],
  ['by its limit, when that is higher', { kind: 'limit', limitPrice: '125' }, {}, '1.6'],
  ['by the mark price, when another answer is far too low', {}, { price: 10 }, '2'],
])('a short is sized %s', (_, form, terms, size) => {
  const ticket = ticketOf(
    { ...firstForm({ side: 'short', amount: '20', leverage: '10' }), ...form },
    { ...TERMS, markPrice: 100, ...terms },
  )
  expect(ticket.size).toBe(size)
})
