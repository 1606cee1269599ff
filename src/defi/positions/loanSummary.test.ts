/*
 * Checks loanSummary with one supply, one loan and an empty position, which has to land in neither
 * list.
 */
import { expect, test } from 'vitest'

import type { AavePosition } from '#defi/lending/markets/aave/aaveReads.ts'

import { loanSummary } from './loanSummary.ts'

const reserve = { supplyApy: 0.05, borrowApy: 0.1 }
const position = (supplied: number, borrowed: number) =>
  ({ reserve, supplied, borrowed, suppliedUsd: supplied, borrowedUsd: borrowed }) as AavePosition
const [SUPPLY, BORROW] = [position(1000, 0), position(0, 400)]

test('what is borrowed is taken off the yearly yield', () => {
  // 1000 × 0.05 = 50 earned, less 400 × 0.1 = 40 of interest, leaves 10.
  expect(loanSummary([SUPPLY, position(0, 0), BORROW])).toEqual({
    supplies: [SUPPLY],
    borrows: [BORROW],
    suppliedUsd: 1000,
    borrowedUsd: 400,
    yearlyUsd: 10,
  })
})
