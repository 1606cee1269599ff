import { expect, test } from 'vitest'

import { namedChain } from './namedChain.ts'

test.each([
  ['BSC', 'bnb'],
  ['Binance Smart Chain', 'bnb'],
  ['BNB Chain', 'bnb'],
  ['arbitrum one', 'arbitrum'],
  ['Base network', 'base'],
  ['Ethereum mainnet', 'ethereum'],
  ['zkSync', undefined],
  ['', undefined],
])('"%s" means %s', (text, id) => expect(namedChain(text)?.id).toBe(id))
