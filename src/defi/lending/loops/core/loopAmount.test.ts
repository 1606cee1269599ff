import { expect, test } from 'vitest'

import { amountIn, depositCoinOf, dollarText, type TypedAmount } from './loopAmount.ts'
import { sampleMarket } from './testing/sampleMarket.ts'

const usdc = depositCoinOf(sampleMarket({ debtUsd: 0.9995, debt: { symbol: 'USDC', address: '0xc' } }), 0.03)
const wmon = depositCoinOf(sampleMarket(), 0.03)
const mon = depositCoinOf(sampleMarket({ exec: { adapter: 'neverland', params: {} } }), 0.03)
const typed = (text: string, coin = mon, inUsd = false): TypedAmount => ({ text, coin, inUsd })

test('Neverland takes MON, the others what they lend', () => {
  expect([mon.symbol, wmon.symbol, usdc.symbol]).toEqual(['MON', 'WMON', 'USDC'])
})

test.each([
  ['all that is held of this very coin', usdc, undefined, '35.5', '35.5'],
  ['the usual amount where there is nothing', usdc, undefined, '', '1000'],
  ['what was typed, to the last digit', mon, typed('49.123456789'), '7', '49.123456789'],
  ['the same for a coin of the same worth', wmon, typed('49'), '7', '49'],
  ['its worth in another coin', usdc, typed('1000', mon), '7', '30.015007'],
  ['typed dollars', mon, typed('6', mon, true), '7', '200'],
  ['nothing while the field is empty', wmon, typed(''), '7', ''],
])('a market is asked for %s', (_, coin, said, most, amount) => {
  expect(amountIn(coin, said, most)).toBe(amount)
})

test('dollars stay as they were typed', () => {
  expect(dollarText(mon, typed('6.', mon, true), '200')).toBe('6.')
  expect(dollarText(mon, undefined, '1000')).toBe('30')
})
