import { expect, test } from 'vitest'

import { readCoinRequest } from './readCoinRequest.ts'

const ADDRESS = 'bc1qw508d6qejxtdg4y5r3zarvary0c5xw7kv8f3t4'

test.each([
  [`bitcoin:${ADDRESS}?amount=0.01&label=Mira`, { network: 'bitcoin', to: ADDRESS, amount: '0.01' }],
  [`BITCOIN:${ADDRESS.toUpperCase()}`, { network: 'bitcoin', to: ADDRESS.toUpperCase() }],
  ['monero:4Adr?tx_amount=2&amount=9', { network: 'monero', to: '4Adr', amount: '2' }],
  [`bitcoin:${ADDRESS}?amount=1e3`, { network: 'bitcoin', to: ADDRESS }],
  [`bitcoin:${ADDRESS}?req-somebodyelse=1`, undefined],
  ['bitcoin:?lightning=lnbc1', undefined],
  ['https://shop.test/?amount=1', undefined],
  [ADDRESS, undefined],
])('%s', (text, request) => expect(readCoinRequest(text)).toEqual(request))
