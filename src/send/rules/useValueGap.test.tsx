import 'fake-indexeddb/auto'

import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { type TradeSide, useValueGap } from './useValueGap.ts'

const DEAR = '0xdea::usdc::USDC'
const client = new QueryClient()
client.setQueryData(['coins-now'], new Map([['NEAR', 1.8]]))
client.setQueryData(
  ['external-balances', '0'],
  [
    { symbol: 'SUI', name: 'Sui', amount: 100, usd: 200, change24h: null },
    { symbol: 'NEAR', name: 'NEAR', amount: 100, usd: 200, change24h: null },
    // As the exchange says that also quotes the trade.
    {
      symbol: 'USDC',
      name: 'USDC',
      amount: 1,
      usd: 10,
      swapToken: { chain: 'sui', identifier: DEAR },
      change24h: null,
    },
  ],
)

function judge() {
  const account = { id: '0', kind: 'hd', evmAddress: '0x1', cosmosAddresses: {} } as unknown as WalletAccount
  const { result } = renderHook(() => useValueGap(account), {
    wrapper: ({ children }) => <QueryClientProvider client={client}>{children}</QueryClientProvider>,
  })
  return result.current
}

test.each<[string, Partial<TradeSide>, string]>([
  ['as much as it costs', { amount: 99.5, isBuiltIn: true }, 'ok'],
  ['a tenth', { amount: 10, isBuiltIn: true }, 'alert'],
  ['a tenth, in a dollar that is called worth ten', { amount: 10, token: DEAR, isBuiltIn: true }, 'alert'],
  ['a tenth, of a coin that isn’t held', { amount: 10, price: 1 }, 'alert'],
  ['a coin that nobody trades', { amount: 10, price: 0 }, 'ok'],
  ['a stranger’s “USDC”', { amount: 10 }, 'ok'],
])('50 SUI for %s', (_, out, tone) => {
  const got = { symbol: 'USDC', token: '0xdba::usdc::USDC', amount: 0, ...out }
  expect(judge()('sui', { symbol: 'SUI', amount: 50 }, got)).toMatchObject({ payUsd: 100, tone })
})

test('a market that has fallen since home heard of it makes no bad trade', () => {
  const paid = { symbol: 'NEAR', amount: 50, isBuiltIn: true }
  expect(judge()('near', paid, { symbol: 'USDC', amount: 89.5, isBuiltIn: true })).toMatchObject({
    payUsd: 90,
    tone: 'ok',
  })
})
