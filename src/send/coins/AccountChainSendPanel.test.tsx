import 'fake-indexeddb/auto'

import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import { phraseWallet } from '#chains/testing/phraseWallet.ts'
import { TRON_TOKENS } from '#core/chains/tron/tronTokens.ts'

import { AccountChainSendPanel } from './AccountChainSendPanel.tsx'

afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
})

const USDT = TRON_TOKENS.find(({ symbol }) => symbol === 'USDT')

test.each([
  ['30', 1, false],
  ['5', 1, true],
  ['30', null, false],
])(
  'the fee of a token on Tron counts as what it usually is: for %s at $%s',
  async (amount, price, isDear) => {
    const queries = new QueryClient()
    const { world, account, friend } = await phraseWallet()
    vi.stubGlobal('fetch', world.fetch)
    await world.fund('tron', account.tronAddress, '90', 'USDT')
    await world.fund('tron', account.tronAddress, '100')
    queries.setQueryData(
      ['external-balances', account.id],
      [
        { symbol: 'TRX', name: 'Tron', amount: 100, usd: 30 },
        { symbol: 'USDT', name: 'Tether', amount: 90, usd: price && 90, tronToken: USDT, src: 'trc20' },
      ],
    )
    render(
      <QueryClientProvider client={queries}>
        <AccountChainSendPanel
          kind="tron"
          tronToken={USDT}
          account={account}
          max={90}
          initialTo={friend.tronAddress}
          initialAmount={amount}
          onClose={() => undefined}
        />
      </QueryClientProvider>,
    )
    fireEvent.click(screen.getByRole('button', { name: 'Review' }))
    await screen.findByText('Check and send')
    expect(screen.queryByText(/more than half/) !== null).toBe(isDear)
  },
)
