import type { ReactNode } from 'react'
import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'

import type { IntentQuote } from '#intents/intentQuote.ts'

import { valueFacts } from './quoteFacts.tsx'

const TRX = { chainId: 'tron', about: 13_000_000n, most: 25_000_000n }

test.each([
  ['in dollars, once the fee is known', TRX, 0.3, 'Costs $3.93 in all'],
  ['also where ZELVAR pays it', { ...TRX, about: 0n, most: 0n }, null, 'Costs $0.03 in all'],
  ['and without a fee the swap alone', undefined, 0.3, '0.43% cost'],
  ['as where the fee’s coin has no price', TRX, null, '0.43% cost'],
])('what a swap of $7 costs stands beside its value, %s', (_, depositFee, coinPrice, cost) => {
  const quote = { amountInUsd: 7, amountOutUsd: 6.97, depositFee } as IntentQuote
  const value = renderToStaticMarkup(valueFacts(quote, coinPrice)?.['Value'] as ReactNode)
  expect(value).toBe(`$7.00 → $6.97<small>${cost}</small>`)
})
