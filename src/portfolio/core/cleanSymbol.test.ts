import { expect, test } from 'vitest'

import { cleanSymbol } from './cleanSymbol.ts'

test.each([
  ['USDC', 'USDC'],
  ['US\u200bD\u2060C\ufeff', 'USDC'],
  ['\u202eCDSU\u202c', 'CDSU'],
  [' USDC\n\tSite ', 'USDC Site'],
  ['Visit glow.example for $5000', 'Visit glow.e'],
  ['\u3164\u200b', ''],
  ['🐸🐸', '🐸🐸'],
  ['柴犬', '柴犬'],
])('a token that calls itself %j is %s', (symbol, shown) => {
  expect(cleanSymbol(symbol)).toBe(shown)
})
