import { expect, test } from 'vitest'

import { proposedFigure } from './proposedFigure.ts'

test.each([
  ['$0.08', '0.08', 'USD'],
  [' $1,000 ', '1000', 'USD'],
  ['0.0382 USDC', '0.0382', 'USDC'],
  ['1,5', '1.5', ''],
  ['1500,00', '1500.00', ''],
  ['1.500,25', '1500.25', ''],
  ['.5 mon', '.5', 'MON'],
])('%s is %s %s', (text, amount, unit) => expect(proposedFigure(text)).toEqual({ amount, unit }))

test.each(['all', '', '0', '1e3', '-5', '5 or 6', '0x71C7'])('"%s" is no figure', (text) =>
  expect(proposedFigure(text)).toBeUndefined(),
)
