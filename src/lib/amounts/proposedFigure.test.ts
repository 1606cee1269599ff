/*
 * Tests how written figures are split into amount and unit, and which units a price or a coin's
 * amount field accepts. Text with an unclear size, such as "95k", must give no figure at all.
 */
import { expect, test } from 'vitest'

import { proposedAmount, proposedFigure, proposedPrice } from './proposedFigure.ts'

// "5 M" is read as a coin because of the space; a k, m, b or bn right after the digits is refused.
test.each([
  ['$0.08', '0.08', 'USD'],
  [' $1,000 ', '1000', 'USD'],
  ['$5 USDC', '5', 'USD'],
  ['0.0382 USDC', '0.0382', 'USDC'],
  ['1,5', '1.5', ''],
  ['1500,00', '1500.00', ''],
  ['1.500,25', '1500.25', ''],
  ['.5 mon', '.5', 'MON'],
  ['5 M', '5', 'M'],
])('%s is %s %s', (text, amount, unit) => expect(proposedFigure(text)).toEqual({ amount, unit }))

test.each(['all', '', '0', '1e3', '95k', '$1.5M', '$95 thousand', '$3 k', '-5', '5 or 6', '0x71C7'])(
  '"%s" is no figure',
  (text) => expect(proposedFigure(text)).toBeUndefined(),
)

// A dollar sign matches any dollar coin, hence aUSD but not MON.
test.each([
  ['1,500.00', 'MON', '1500.00'],
  ['5 usdc', 'USDC', '5'],
  ['$1,000', 'aUSD', '1000'],
  ['$50', 'MON', ''],
  ['5 PEPE', 'MON', ''],
  ['all', 'MON', 'all'],
])('"%s" as an amount of %s is "%s"', (text, coin, amount) => expect(proposedAmount(text, coin)).toBe(amount))

test.each([
  ['$1,000', '1000'],
  ['0.0382 USDC', '0.0382'],
  ['95 cents', ''],
  ['95 thousand', ''],
  ['0.01 ETH', ''],
  ['二千', ''],
])('a price of "%s" is "%s"', (text, price) => expect(proposedPrice(text)).toBe(price))
