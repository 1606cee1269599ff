import { expect, test } from 'vitest'

import { browseStocks, searchStocks } from './stockCatalogue.ts'
import type { StockToken } from './stockTokens.ts'

const stock = (symbol: string, underlying: string, more: Partial<StockToken> = {}): StockToken => ({
  chainId: 'solana',
  address: symbol,
  decimals: 8,
  name: `${underlying} Inc`,
  symbol,
  underlying,
  ...more,
})

const STOCKS = [
  stock('TSLAx', 'TSLA'),
  stock('TSLA', 'TSLA', { chainId: 'robinhood' }),
  stock('ABon', 'AB', { issuer: 'Ondo', live: false }),
  stock('MUb', 'MU', { issuer: 'Backpack Securities' }),
  stock('tSPACE', 'SPACE', { issuer: 'Tessera', kind: 'pre-ipo' }),
]

test.each([
  ['All', ' ', ['MUb', 'tSPACE', 'TSLA', 'TSLAx']],
  ['All', ' aBO ', ['ABon']],
  ['Ondo', '', []],
  ['xStocks', 'inc', ['TSLAx']],
  ['Robinhood', '', ['TSLA']],
  ['Backpack', '', ['MUb']],
  ['Pre-IPO', '', ['tSPACE']],
] as const)('the venue %s with "%s" lists %j', (venue, text, symbols) => {
  expect(browseStocks(STOCKS, venue, text).map(({ symbol }) => symbol)).toEqual(symbols)
})

test('a search puts stocks without a market last', () => {
  expect(searchStocks(STOCKS, 'b').map(({ symbol }) => symbol)).toEqual(['MUb', 'ABon'])
})
