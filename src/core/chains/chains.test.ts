import * as published from 'viem/chains'
import { expect, test } from 'vitest'

import { CHAINS, chainById } from './chains.ts'

test('networks are found by their exact id', () => {
  expect(chainById('monad')).toBe(CHAINS[0])
  expect(['Monad', 'near', 'custom-8453'].map(chainById)).toEqual([undefined, undefined, undefined])
  expect(new Set(CHAINS.map((chain) => chain.id)).size).toBe(CHAINS.length)
})

test('chain ids and coins agree with the published list', () => {
  const coins = new Set(
    Object.values(published).flatMap((one) => ('id' in one ? [coin(one.id, one.nativeCurrency)] : [])),
  )
  const unpublished = CHAINS.filter(({ chainId, gasToken }) => chainId && !coins.has(coin(chainId, gasToken)))
  expect(unpublished.map((chain) => chain.id)).toEqual(['dogeos-testnet'])
})

function coin(chainId: number, { symbol, decimals }: { symbol: string; decimals: number }): string {
  return `${chainId} ${symbol.toUpperCase()} ${decimals}`
}
